import { JsonFile } from '../base/json-file';
import { isRecord, type JsonRecord } from '../base/values';
import { homeFile } from './home-files';
import { InstanceControlPanel, type PageName, pageNames } from './instance-control-panel';
import { MainScreen } from './main-screen';

/** Stored as a number: the place of the page in the bar. */
const pageFile = (uid: string) => new JsonFile<JsonRecord>(homeFile(uid, 'current_screen'), {}, isRecord);

export const readCurrentPage = (uid: string): PageName =>
  pageNames[pageFile(uid).read().current_screen as number] ?? 'rooms';

export function showPage(page: PageName) {
  MainScreen.highlightComponentId = undefined;
  InstanceControlPanel.currentPage = page;
  if (MainScreen.home) void pageFile(MainScreen.home.uid).write({ current_screen: pageNames.indexOf(page) });
}
