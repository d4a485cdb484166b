/** Where the bytes of uploads lie. */
export interface FileStore {
  write(id: string, bytes: Uint8Array<ArrayBuffer>): Promise<void>;
  read(id: string): Promise<Uint8Array<ArrayBuffer>>;
  remove(id: string): Promise<void>;
}

/**
 * Keeps the given array itself, not a copy: changing it after `write` changes what `read` gives.
 * Reading an unknown id rejects, while removing one does nothing.
 */
export class MemoryFiles implements FileStore {
  private readonly files = new Map<string, Uint8Array<ArrayBuffer>>();

  async write(id: string, bytes: Uint8Array<ArrayBuffer>): Promise<void> {
    this.files.set(id, bytes);
  }

  async read(id: string): Promise<Uint8Array<ArrayBuffer>> {
    const bytes = this.files.get(id);
    if (bytes === undefined) throw new Error(`The file ${id} is lost.`);
    return bytes;
  }

  async remove(id: string): Promise<void> {
    this.files.delete(id);
  }
}
