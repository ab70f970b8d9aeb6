export const everyDay = ['1', '2', '3', '4', '5', '6', '7'];

const dayOf = (target: number, custom: [string, number][] = []) => ({
  '24h': { active: !custom.length, target },
  custom,
});

/** Programmes as a family sets them. */
export function thermostatConfig(sensor: number, hasRealFeel: boolean) {
  return {
    min: 10,
    max: 35,
    mode: 'auto',
    has_real_feel: hasRealFeel,
    temperature_sensor: sensor,
    user_config: {
      mode: 'auto',
      use_real_feel: false,
      eco: { active: false, lower_limit: 14, upper_limit: 30 },
      hard: { active: false, target: 21 },
      daily: {
        active: true,
        options: {
          '24h': { active: false, target: 21 },
          custom: [
            ['7:00', 21.5],
            ['22:05', 18.5],
          ],
        },
      },
      weekly: Object.fromEntries(
        everyDay.map((day) => [
          day,
          day === '1'
            ? dayOf(21, [
                ['7:00', 22],
                ['20:00', 18],
              ])
            : dayOf(day > '5' ? 22 : 21),
        ]),
      ),
    },
  };
}
