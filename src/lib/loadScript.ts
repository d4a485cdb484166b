const loads = new Map<string, Promise<void>>();

/** Loads a script of an outside service once for the page. A failure is forgotten: the next call tries again. */
export function loadScript(address: string, id = ''): Promise<void> {
  let load = loads.get(address);
  if (load === undefined) {
    const script = document.createElement('script');
    script.id = id;
    script.src = address;
    script.async = true;
    script.defer = true;
    load = new Promise((resolve, reject) => {
      script.onload = () => resolve();
      script.onerror = () => {
        loads.delete(address);
        script.remove();
        reject(new Error(`Could not load ${address}`));
      };
    });
    loads.set(address, load);
    document.head.append(script);
  }
  return load;
}
