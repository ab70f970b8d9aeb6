import { isRecord, type JsonRecord } from '../base/values';
import { platform } from '../platform/platform';
import { recordsOf } from './fetch-list';
import { vuroIoSession } from './vuro-io-session';

/**
 * The homes of the signed-in account, asked behind the user's back: nobody is asked to sign in for it. None when the
 * cloud doesn't say (a 401 or 403 is no list).
 */
export async function cloudHomes({ displayExceptions = false } = {}): Promise<JsonRecord[] | undefined> {
  const answer = await vuroIoSession().get(`${platform.settings.cloudEndpoint}/api/hubs/instances/`, {
    ignoreAuth: true,
    displayExceptions,
    allowStatuses: [200, 401, 403],
  });
  if (answer.statusCode !== 200) return undefined;
  return Array.isArray(answer.data) ? answer.data.filter(isRecord) : recordsOf(answer.data, 'results');
}
