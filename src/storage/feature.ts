/*
 * Importing this module starts any owed erasures, without awaiting them.
 */
import { finishErasures } from './erasures';

void finishErasures();
