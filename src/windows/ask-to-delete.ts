import { ask } from '../state/layers';

/** Whether the user truly wants to delete it. */
export const askToDelete = async () =>
  (await ask({ lead: 'Delete', message: 'Sure you want to delete this setting?', left: 'Cancel' })) === 'Ok';
