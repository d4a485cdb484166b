import { BaseKeyProvider, createKeyMaterialFromBuffer, KeyProviderEvent } from 'livekit-client';
import type { Bytes } from '@/lib/bytes';

/** One key for everybody in the room, in a ring of 16 places. */
export class RoomKeyProvider extends BaseKeyProvider {
  private setting: Promise<void> = Promise.resolve();

  constructor() {
    // A key that opens nothing from one person may still open what the others send.
    super({ sharedKey: true, ratchetWindowSize: 0, failureTolerance: -1, keySize: 128 });
  }

  /** The own media are sealed with it from now on. */
  setSharedKey(key: Bytes, keyIndex: number): Promise<void> {
    return this.inOrder(key, (material) => this.onSetEncryptionKey(material, undefined, keyIndex));
  }

  /** Opens what others seal with it already. */
  addSharedKey(key: Bytes, keyIndex: number): Promise<void> {
    return this.inOrder(key, (material) =>
      this.emit(KeyProviderEvent.SetKey, { key: material, keyIndex }, false),
    );
  }

  /** The last one that is set is in use, however long each takes to be read. */
  private inOrder(key: Bytes, take: (material: CryptoKey) => unknown): Promise<void> {
    this.setting = this.setting.then(async () => {
      take(await createKeyMaterialFromBuffer(key.slice().buffer));
    });
    return this.setting;
  }
}
