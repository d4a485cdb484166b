/*
 * Decides which training services are on and who may run trainings. `requireService` and
 * `requireTrainer` stop a request by throwing, while the capabilities route reports the same facts
 * without refusing a service that is off. Both ways read `switchedOff` afresh, so a switch counts
 * from the next check on.
 */
import type { TrainingCapabilities } from '../../../src/contract/training.ts';
import { CONTROL_PATH } from '../../faults.ts';
import { type Api, answer, type Call, Refusal, readBody } from '../../http.ts';
import type { UserRow } from '../../rows/users.ts';
import type { World } from '../../world.ts';
import { requireStaff, staffPermissions } from '../admin/staff.ts';

/** `inference` asks what `local` has trained. */
type Service = 'distillation' | 'local' | 'inference' | 'hosted';

export const quotingModel = 'osmire-quotes';
export const wordModelName = 'osmire-words';

/**
 * Sent with the 503 below; the capabilities also show those of `local` and `hosted`.
 */
const codes: Record<Service, string> = {
  distillation: 'AI_CORE_DISABLED',
  local: 'LOCAL_TRAINING_DISABLED',
  inference: 'TRAINING_INFERENCE_NOT_CONFIGURED',
  hosted: 'HOSTED_TRAINING_DISABLED',
};

/** What a test has switched off. */
const switchedOff = new WeakMap<World, Service[]>();

/**
 * A world without an entry has every service on, since the negated `undefined` is true.
 */
const isOn = (world: World, service: Service) => !switchedOff.get(world)?.includes(service);

export function requireService(world: World, service: Service): void {
  if (isOn(world, service)) return;
  throw new Refusal(503, 'This service is switched off.', codes[service]);
}

const mayTrain = (world: World, user: UserRow) =>
  staffPermissions(world, user).includes('ai.configure');

/** The caller, who may run trainings. */
export function requireTrainer(call: Call): UserRow {
  // Being staff is checked first, so the refusal below is for staff without `ai.configure`.
  const user = requireStaff(call);
  if (mayTrain(call.get('world'), user)) return user;
  throw new Refusal(403, 'Training needs the permission to configure AI.');
}

/** All services run on this machine, and say so by its own address. */
export const endpointOf = (call: Call) => new URL(call.req.url).origin;

export function addServiceRoutes(api: Api): void {
  api.get('/api/training/capabilities', (call) => {
    const user = requireStaff(call);
    const world = call.get('world');
    const endpoint = endpointOf(call);
    // Spreading `false` adds nothing, so `code` and `reason` are present only while their service
    // is off. Inference needs `local` as well: switching off `local` alone already makes
    // `inferenceConfigured` false.
    const capabilities: TrainingCapabilities = {
      distillation: {
        available: isOn(world, 'distillation'),
        endpoint,
        model: quotingModel,
        mode: 'local',
      },
      local: {
        available: isOn(world, 'local'),
        inferenceConfigured: isOn(world, 'local') && isOn(world, 'inference'),
        device: 'cpu',
        baseModel: wordModelName,
        ...(!isOn(world, 'local') && { code: codes.local }),
      },
      hosted: {
        enabled: isOn(world, 'hosted'),
        endpoint,
        models: isOn(world, 'hosted') ? [wordModelName] : [],
        ...(!isOn(world, 'hosted') && { reason: codes.hosted }),
      },
      canTrain: mayTrain(world, user),
    };
    return answer(call, capabilities);
  });
}

/** Lets a test see the studio without some of its services. */
export function addTrainingTestRoutes(api: Api): void {
  api.post(`${CONTROL_PATH}/training`, async (call) => {
    const { off } = (await readBody(call)) as { off: Service[] };
    // Replaces the former list, so services missing from the new one are on again, and an empty
    // list turns on all.
    switchedOff.set(call.get('world'), off);
    return answer(call, {});
  });
}
