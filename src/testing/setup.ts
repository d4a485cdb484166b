import { enterFreshWorld } from './world';

// Every test file talks to a server that knows nobody yet.
enterFreshWorld();
