import { component as c, dead, minutesAgo, now, type SpecimenGroup } from './specimens';

const group = (total: number, stats: object) => ({
  config: { components: Array.from({ length: total }, (_, at) => at), stats: { ...stats } },
});

const track = {
  title: 'Entrance music, the long version',
  duration: 240,
  position: 146,
  volume: 46,
  loop: true,
  ZM: true,
};

const tomorrow = (isRinging: boolean) => ({
  in_alarm: isRinging,
  alarm_timestamp: now + 80_000,
  events_triggered: isRinging ? ['a'] : [],
  events: [
    { uid: 'a', icon: 'lightbulb', offset: -10, enabled: true, component: 1 },
    { uid: 'b', icon: 'blinds', offset: 10, enabled: true, component: 420 },
    { uid: 'c', icon: 'stream', offset: -5, enabled: true, component: 1 },
  ],
});

export const alarms: readonly SpecimenGroup[] = [
  {
    title: 'Alarm group',
    specimens: [
      [
        'disarmed',
        c(600, 'Fire alarm group', 'alarm-group', null, 'fire-alt', 'disarmed', {
          ...group(1, { disarmed: 1 }),
          ...minutesAgo(1),
        }),
      ],
      [
        'arming',
        c(601, 'Security alarm group', 'alarm-group', null, 'shield-keyhole', 'pending-arm', {
          ...group(7, { armed: 5 }),
          ...minutesAgo(0.1),
        }),
      ],
      [
        'armed',
        c(602, 'Flood alarm group', 'alarm-group', null, 'water', 'armed', {
          ...group(1, { armed: 1 }),
          ...minutesAgo(120),
        }),
      ],
      [
        'breached',
        c(603, 'Security alarm group', 'alarm-group', null, 'user-secret', 'breached', {
          ...group(7, { breached: 1 }),
          ...minutesAgo(2),
        }),
      ],
      ['dead', c(604, 'Fire alarm group', 'alarm-group', null, 'fire-alt', 'disarmed', { ...group(1, {}), ...dead })],
    ],
  },
  {
    title: 'Media player',
    specimens: [
      ['playing', c(610, 'Living room player', 'audio-player', 'other', null, 'playing', { meta: track })],
      [
        'paused',
        c(611, 'Living room player', 'audio-player', 'other', null, 'paused', {
          meta: { ...track, title: 'Entrance music', volume: 12 },
        }),
      ],
    ],
  },
  {
    title: 'Camera',
    specimens: [
      ['camera', c(620, 'Yard camera', 'ip-camera', 'security', 'camera', '', minutesAgo(0.5))],
      ['no signal', c(20, 'Hall camera', 'ip-camera', 'security', 'camera', '', { ...minutesAgo(2880), ...dead })],
      ['garage', c(26, 'Garage door and the drive before it', 'ip-camera', 'security', 'camera', '', minutesAgo(3))],
    ],
  },
  {
    title: 'Alarm clock',
    specimens: [
      ['set', c(630, 'Alarm clock', 'alarm-clock', 'other', 'moon', tomorrow(false))],
      ['ringing', c(631, 'Alarm clock', 'alarm-clock', 'other', 'moon', tomorrow(true))],
      ['none', c(632, 'Alarm clock', 'alarm-clock', 'other', 'moon', { in_alarm: false, alarm_timestamp: null })],
    ],
  },
];
