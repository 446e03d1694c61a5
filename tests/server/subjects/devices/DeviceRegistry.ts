import { randomBytes } from 'node:crypto';
import { nowSeconds } from '~/lib/time';
import { HttpError } from '../../http/answers';
import type { StandIn } from '../../StandIn';

/** The device that the server's own code and token stand for. */
export const firstDeviceId = 'device-1';

const codeLifeSeconds = 600;

const defaults = () => ({
  name: '',
  account: '',
  /** What the device says it is; `chosenKind` wins over it. */
  kind: '',
  chosenKind: '',
  role: 'member',
  enrol: false,
  created: nowSeconds(),
  last_seen: nowSeconds(),
  last_ip: '192.168.1.40',
  expires_at: null as number | null,
  scope: null as { projects: string[] } | null,
  pause_here: false,
  pause_for: [] as string[],
  follow_from: [] as string[],
  stage_auto: false,
  /** Which device sent Now playing to it, and when. */
  cast: null as { by: string; by_name: string; at: number } | null,
  /** The place in the app that it has reported. */
  shows: {},
  ownRules: {} as Record<string, unknown>,
});

export type Device = ReturnType<typeof defaults> & { id: string; token: string };

/** The devices that are paired with a server, and the codes that wait for one. */
export class DeviceRegistry {
  devices: Device[];
  scopeChoices: { id: string; name: string }[] = [];
  private readonly codes = new Map<string, { expires: number; device: Partial<Device> }>();

  constructor(private readonly server: StandIn) {
    const first = { id: firstDeviceId, token: server.token, name: 'Phone', kind: 'phone', role: 'admin', enrol: true };
    this.devices = [{ ...defaults(), ...first }];
  }

  /** Adds a device with a token of its own. */
  add(fields: Partial<Device>): Device {
    const key = randomBytes(4).toString('hex');
    const device = { ...defaults(), id: `device-${key}`, token: `token-${key}`, ...fields };
    this.devices.push(device);
    this.server.deviceTokens.add(device.token);
    return device;
  }

  find(id: unknown): Device {
    const device = this.devices.find((one) => one.id === id);
    if (!device) throw new HttpError(404, 'no such device');
    return device;
  }

  /** The device that sent a request. */
  caller({ bearer }: { bearer: string }): Device {
    return this.devices.find(({ token }) => token === bearer) ?? this.find(firstDeviceId);
  }

  revoke(id: unknown): void {
    const device = this.find(id);
    // The first device stays on the list, because the server's own code can pair it again.
    if (device.id === firstDeviceId) this.server.signedOut = true;
    else this.devices = this.devices.filter((one) => one !== device);
    this.server.deviceTokens.delete(device.token);
  }

  /** Makes a code that pairs one device. */
  mint(device: Partial<Device>) {
    const code = randomBytes(4).toString('hex').toUpperCase();
    const expires = Math.floor(nowSeconds()) + codeLifeSeconds;
    this.codes.set(code, { expires, device });
    return { code, expires };
  }

  /** Pairs the device that a code was made for; undefined if the code is wrong, used or expired. */
  redeem(code: unknown): Device | undefined {
    const minted = this.codes.get(String(code));
    this.codes.delete(String(code));
    return minted && minted.expires > nowSeconds() ? this.add(minted.device) : undefined;
  }
}
