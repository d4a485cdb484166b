import { SpeakerInfo } from '@livekit/protocol';

/** Decibels below the loudest possible sound; what is quieter is no speech. */
const QUIETEST = 40;

/** Who speaks, as the microphones themselves measure it: the sound may be encrypted. */
export class Speakers {
  /** The loudest moment of everybody since the last look. */
  private heard = new Map<string, number>();
  private speaking = new Set<string>();

  hear(participantSid: string, level: number): void {
    const loudest = this.heard.get(participantSid) ?? QUIETEST;
    if (level < loudest) this.heard.set(participantSid, level);
  }

  /** Those who speak now, and those who have stopped since the last look. */
  look(): SpeakerInfo[] {
    const { heard, speaking } = this;
    this.heard = new Map();
    this.speaking = new Set(heard.keys());
    const silent = [...speaking].filter((sid) => !heard.has(sid));
    return [
      ...Array.from(
        heard,
        ([sid, level]) => new SpeakerInfo({ sid, active: true, level: 10 ** (-level / 20) }),
      ),
      ...silent.map((sid) => new SpeakerInfo({ sid, active: false, level: 0 })),
    ];
  }
}
