import { io, type Socket } from 'socket.io-client';
import { getSocketToken, sharedSocket } from './sharedSocket';

export { disconnectSocket, isSocketConnected, setSocketToken } from './sharedSocket';

function makeSocket(): Socket {
  return io({
    path: '/socket.io',
    transports: ['websocket', 'polling'],
    rememberUpgrade: true,
    upgrade: true,
    withCredentials: true,
    autoConnect: false,
    reconnection: true,
    reconnectionAttempts: Number.POSITIVE_INFINITY,
    reconnectionDelay: 200,
    reconnectionDelayMax: 3000,
    randomizationFactor: 0.5,
    timeout: 20_000,
    // A function, so that every attempt presents the token of that moment.
    auth: (present) => {
      const token = getSocketToken();
      present(token === null ? {} : { token });
    },
  });
}

/** Not yet connected when it is new. */
export function getSocket(): Socket {
  return sharedSocket(makeSocket);
}

export function connectSocket(): Socket {
  const shared = getSocket();
  // The server ends a connection on which the client introduces itself a second time.
  if (!shared.active) shared.connect();
  return shared;
}
