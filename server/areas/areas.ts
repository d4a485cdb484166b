import type { Api } from '../http.ts';
import type { SocketArea } from '../sockets.ts';
import { addBaseArea } from './base.ts';

/** Every area of the API adds itself to these two lists. */
export const httpAreas: readonly ((api: Api) => void)[] = [addBaseArea];
export const socketAreas: readonly SocketArea[] = [];
