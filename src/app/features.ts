/**
 * The features that have something to do before, or when, somebody is signed in. Each line loads a small file with
 * the start page; what that file registers loads the code behind it when it is needed.
 */
import '@/calls/feature';
import '@/media/feature';
import '@/messaging/feature';
import '@/page/feature';
import '@/pet/feature';
import '@/storage/feature';
