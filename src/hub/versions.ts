import type { JsonRecord } from '../base/values';
import { platform } from '../platform/platform';

const parts = (version: string) => {
  const numbers = version.split('.').map((part) => (/^\d+$/.test(part) ? Number(part) : Number.NaN));
  if (numbers.some(Number.isNaN)) throw new Error(`${version} is no version`);
  return numbers;
};

/** Compares part by part; a part that the other lacks counts as 0. */
export function isVersionAbove(version: string, other: string): boolean {
  const others = parts(other);
  for (const [at, part] of parts(version).entries()) {
    const difference = part - (others[at] ?? 0);
    if (difference) return difference > 0;
  }
  return false;
}

/** Hubs talk MQTT from 3.1.0 on. What names no such version is polled. */
export function shouldUseMqtt(record: JsonRecord, hubSettings: JsonRecord, uid: string): boolean {
  if (platform.settings.mqttHubs.includes(uid)) return true;
  const version = (typeof record.version === 'string' && record.version) || String(hubSettings.version ?? '');
  if (version === 'dev' || version === '3.1.0') return true;
  try {
    return isVersionAbove(version, '3.1.0');
  } catch {
    return false;
  }
}
