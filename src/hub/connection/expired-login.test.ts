import { expect, it } from 'vitest';
import { answer } from '../../platform/fake';
import { isExpiredLogin } from './expired-login';

const page = (html: string) => [html, { 'content-type': 'text/html' }] as const;
it.each<[string, boolean, number, unknown, Record<string, string>?, string?]>([
  ['401', true, 401, {}],
  ['words of a lost login', true, 403, { detail: 'Authentication credentials were not provided.' }],
  ['a missing right', false, 403, { detail: 'You do not have permission; your session is fine.' }],
  ['a bare refusal', false, 403, {}],
  ['a login page that claims success', true, 200, ...page('<form><input name="csrfmiddlewaretoken"></form>')],
  ['a page with a password field', true, 500, ...page("<html><input type='password'>")],
  ['JSON that speaks of a session', false, 200, { name: 'Session of csrf' }],
  ['the login itself', false, 403, {}, {}, 'https://hub.lan/login/'],
])('reads %s as a lost login: %s', (_case, expired, status, body, headers = {}, url = 'https://hub.lan/api/x/') => {
  const response = { statusCode: status, headers: answer(status, body, headers).headers, data: body, url };
  expect(isExpiredLogin(response, url)).toBe(expired);
});
