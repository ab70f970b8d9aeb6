import { beforeEach, expect, it } from 'vitest';
import { readFields } from '../forms/fields';
import { enterHomeWith, hearQuestions } from '../hub/fake-hub';
import { fakePlatform, settle } from '../platform/fake';
import { Layers } from '../state/layers';
import { BoardActions } from './board-actions';
import { boardForm } from './board-form';
import { BoardsPageState } from './boards-page';

let world: ReturnType<typeof fakePlatform>;
let home: ReturnType<typeof enterHomeWith>['home'];
let asked: ReturnType<typeof hearQuestions>;
const requests = () => asked.map(({ request }) => request);

beforeEach(() => {
  world = fakePlatform();
  ({ home } = enterHomeWith());
  asked = hearQuestions(home);
});

it('looks for boards again and again, once at a time, while the page is seen', async () => {
  const page = new BoardsPageState(home);
  const looks = () => requests().filter((request) => request.startsWith('GET')).length;
  page.start();
  await asked[0]!.reply({ name: 'Quarnels' });
  await asked[1]!.fail();
  expect([page.title, page.boards]).toEqual(['Quarnels', []]);

  const board = { id: 12, name: 'Hall' };
  await world.clock.turn(6000);
  await asked[2]!.reply({ results: [board] });
  await world.clock.turn(3000);
  void page.edit(board);
  await world.clock.turn(60_000);
  expect([page.boards, looks()]).toEqual([[board], 2]);
  Layers.back();
  await settle();
  await asked[3]!.reply({ results: [board] });
  await world.clock.turn(6000);
  await asked[4]!.fail();
  world.life.tell('hidden');
  await world.clock.turn(60_000);
  expect([page.boards, looks()]).toEqual([[board], 4]);
  world.life.tell('shown');
  await world.clock.turn(6000);
  expect(looks()).toBe(5);
  page.dispose();
  await world.clock.turn(60_000);
  expect(looks()).toBe(5);
});

it.each([
  [{ socket_connected: true, newer_firmware_available: '' }, ['Restart', 'Force config update']],
  [{ socket_connected: true, newer_firmware_available: '2' }, ['Restart', 'Force config update', 'Firmware update']],
  [{ socket_connected: false, newer_firmware_available: '2' }, ['Move to other', 'Delete']],
])('offers what can be done with %o', (board, labels) => {
  const { actions } = new BoardActions(
    home,
    board,
    () => [],
    () => {},
  );
  expect(actions.map(({ label }) => label)).toEqual(labels);
});

it('saves a board, and each of its interfaces by itself, whatever is said of the others', async () => {
  const interfaces = [
    { id: 31, no: 1, type: 'i2c' },
    { id: 32, no: 2, type: null },
  ];
  const form = boardForm(home, { id: 12 });
  const fields = readFields({ name: { type: 'string' }, interfaces: { type: 'interfaces' } });
  const saved = form.send(fields, { name: '', interfaces });
  await asked[0]!.reply({ name: ['Empty.'] }, 400);
  await asked[1]!.fail();
  await asked[2]!.reply({});
  expect((await saved).statusCode).toBe(400);
  expect(asked.map(({ request, body }) => [request, body])).toEqual([
    ['PATCH /fleet/quarnels/12/', { json: { name: '' } }],
    ['PATCH /fleet/quarnel-interfaces/31/', { json: interfaces[0] }],
    ['PATCH /fleet/quarnel-interfaces/32/', { json: interfaces[1] }],
  ]);
});
