import { expect, it } from 'vitest';
import { fakePlatform } from '../platform/fake';
import { closeHome, enterHome } from '../state/home';
import { watchDashboard } from './watch-dashboard';

it('shows the watch what its user has chosen of the open home, and gives it the way there', () => {
  const { documents } = fakePlatform();
  documents.files.set('/instances/a/home_screen/order_list.json', '[5, 9, 77]');
  const home = enterHome('a');
  home.components.replace(new Map([5, 7, 9, 12].map((id) => [String(id), { id }])));
  home.settings = { weather: '9', main_alarm_group: 12, indoor_climate_sensor: null, slug: 'alder' };
  expect(watchDashboard()).toEqual({
    components_map: '[{"id":5},{"id":9},{"id":12}]',
    home_screen_widgets_id_list: ['5', '9', '77'],
  });

  documents.files.set('/instances/a/cookies_instanceSession/map.json', '{"sid": "abc", "csrftoken": "xyz"}');
  expect(watchDashboard()).not.toHaveProperty('connection');
  home.settings = { ...home.settings, remote_address: 'a.test' };
  home.user = { id: 1, email: 'mira@a.test' };
  home.users = new Map([['mira@a.test', { id: 3 }]]);
  expect(watchDashboard()).toMatchObject({
    users_data: '[{"id":3}]',
    connection: {
      remote_base_url: 'https://a.test',
      slug: 'alder',
      user_id: '3',
      session_cookie: 'sid=abc; csrftoken=xyz;',
      csrf_token: 'xyz',
    },
  });
  closeHome();
  expect(watchDashboard()).toEqual({ components_map: '[]', home_screen_widgets_id_list: [] });
});
