import type { Api } from '../http.ts';
import type { SocketArea } from '../sockets.ts';
import { addBaseArea } from './base.ts';
import { addEncryptionArea } from './encryption/encryption.ts';

/** Every area of the API adds itself to these two lists. */
export const httpAreas: readonly ((api: Api) => void)[] = [addBaseArea, addEncryptionArea];
export const socketAreas: readonly SocketArea[] = [];
