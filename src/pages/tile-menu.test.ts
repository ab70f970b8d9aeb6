import { expect, it } from 'vitest';
import { InstanceControlPanel } from '../state/instance-control-panel';
import { menuItems } from './tile-menu';

it.each([
  ['rooms', 'knob', true],
  ['rooms', 'graph-big', false],
  ['home', 'ip-camera', false],
  ['security', 'ip-camera', true],
] as const)('on the page %s a %s offers its history: %s', (page, type, offers) => {
  InstanceControlPanel.currentPage = page;
  const labels = menuItems('1', { app_widget: { type } }).map(({ label }) => label);
  expect(labels.includes('History')).toBe(offers);
});
