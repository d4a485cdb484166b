/** A tone of half a second as the app records it: Chromium notes no length in it. */
export async function recordTone(seconds = 0.6): Promise<string> {
  const context = new AudioContext();
  await context.resume();
  const output = context.createMediaStreamDestination();
  const tone = new OscillatorNode(context);
  tone.connect(output);
  tone.start();
  const recorder = new MediaRecorder(output.stream);
  const stopped = new Promise<Blob>((resolve) => {
    recorder.ondataavailable = ({ data }) => resolve(data);
  });
  recorder.start();
  await new Promise((resolve) => setTimeout(resolve, seconds * 1000));
  recorder.stop();
  const recording = await stopped;
  await context.close();
  return URL.createObjectURL(recording);
}
