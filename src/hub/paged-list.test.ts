import { expect, it } from 'vitest';
import { settle } from '../platform/fake';
import { PagedList } from './paged-list';

const page = (ids: readonly number[], next: string | null = '?page') => ({ next, results: ids.map((id) => ({ id })) });
const idsOf = (list: PagedList) => list.pages.flat().map(({ id }) => id);

/** Answers in turn, and notes what was asked. */
function listOf(...answers: unknown[]) {
  const asked: number[] = [];
  const list = new PagedList(async (number) => {
    asked.push(number);
    const answer = answers.shift();
    if (answer instanceof Error) throw answer;
    return answer;
  });
  return { list, asked };
}

it('asks for one page after the other until the hub has no more; an empty last one hides nothing', async () => {
  const { list, asked } = listOf(page([9, 8]), page([7]), page([], null));
  for (let at = 0; at < 5; at++) await list.loadMore();
  expect(asked).toEqual([1, 2, 3]);
  expect(idsOf(list)).toEqual([9, 8, 7]);
});

it('asks again for a page that has failed, or came without a list', async () => {
  const { list, asked } = listOf(page([9]), new Error('gone'), { detail: 'busy' }, page([8], null));
  await list.loadMore();
  await expect(list.loadMore()).rejects.toThrow('gone');
  await expect(list.loadMore()).rejects.toThrow();
  expect([idsOf(list), list.hasMore, list.isLoading]).toEqual([[9], true, false]);
  await list.loadMore();
  expect(asked).toEqual([1, 2, 2, 2]);
  expect(idsOf(list)).toEqual([9, 8]);
});

it('loads one page at a time, however often it is asked to', async () => {
  const { list, asked } = listOf(page([9]), page([8]));
  void list.loadMore();
  void list.loadMore();
  await settle();
  expect(asked).toEqual([1]);
});

it('shows once what new entries have moved into the next page', async () => {
  const { list } = listOf(page([9, 8, 7]), page([7, 6, 5]));
  await list.loadMore();
  await list.loadMore();
  expect(idsOf(list)).toEqual([9, 8, 7, 6, 5]);
});
