import { expect, it } from 'vitest';
import type { Message, Notice } from '../platform/messages';
import { noticeOf } from './notice';

it.each<[string, Message, Partial<Notice>]>([
  ['nothing', { data: {} }, { id: 77, channel: 'warning_channel', title: '-', body: '-' }],
  ['no number', { data: { notification_id: '42abc' } }, { id: 77 }],
  [
    'empty texts',
    { data: { notification_id: '42', channel_id: '', title: '' }, notification: { title: 'Alder', body: 'Smoke!' } },
    { id: 42, channel: 'warning_channel', title: 'Alder', body: 'Smoke!' },
  ],
])('makes a notice of a message with %s', (_case, message, notice) => {
  expect(noticeOf(message, 2_000_000_077)).toMatchObject(notice);
});
