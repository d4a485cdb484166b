// Right at the start it removes the conversation that earlier versions have stored in the clear.
import './direct/directConnectStore';
