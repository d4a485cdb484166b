/** What features do with news of the server, and the settings that they share with other devices. */
import '@/advisor/liveFeature';
import '@/advisor/memory/liveFeature';
import '@/bots/liveFeature';
import '@/calls/liveFeature';
import '@/conversation/liveFeature';
import '@/explore/liveFeature';
import '@/media/liveFeature';
import '@/messaging/liveFeature';
import '@/pet/liveFeature';
import '@/preferences/liveFeature';
import '@/stories/liveFeature';
import './groupInfoForStaff';
