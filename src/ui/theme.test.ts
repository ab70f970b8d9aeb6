import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';

const css = readFileSync('src/ui/theme.css', 'utf8');

function tokensOf(theme: string): Map<string, string> {
  const [, block] = new RegExp(`\\[data-theme="${theme}"\\] \\{([^}]*)\\}`).exec(css)!;
  return new Map([...block!.matchAll(/(--[\w-]+): (#[0-9a-f]{6});/g)].map(([, name, colour]) => [name!, colour!]));
}

const luminance = (colour: string) =>
  [1, 3, 5]
    .map((at) => Number.parseInt(colour.slice(at, at + 2), 16) / 255)
    .map((part) => (part <= 0.03928 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4))
    .reduce((sum, part, at) => sum + part * [0.2126, 0.7152, 0.0722][at]!, 0);

function contrast(one: string, other: string) {
  const [light, dark] = [luminance(one), luminance(other)].sort((a, b) => b - a) as [number, number];
  return (light + 0.05) / (dark + 0.05);
}

const grounds = {
  ink: ['wall', 'plate-1', 'plate-2', 'win-1', 'win-2', 'head'],
  'ink-2': ['wall', 'plate-1', 'plate-2', 'win-1', 'win-2', 'well-1'],
  'ink-dead': ['plate-dead'],
  'cap-ink': ['cap-1', 'cap-2'],
  'lamp-ink': ['lamp-hi', 'lamp', 'lamp-lo'],
  'lamp-text': ['plate-1', 'plate-2', 'win-1'],
  ok: ['plate-1', 'plate-2'],
  alarm: ['plate-1', 'plate-2', 'win-1', 'wall'],
  heat: ['plate-2'],
  cool: ['plate-2'],
  water: ['plate-2'],
};

it.each(['dark', 'light'])('can be read in the %s theme', (theme) => {
  const tokens = tokensOf(theme);
  for (const [ink, surfaces] of Object.entries(grounds))
    for (const surface of surfaces) {
      const ratio = contrast(tokens.get(`--${ink}`)!, tokens.get(`--${surface}`)!);
      expect(ratio, `--${ink} on --${surface}`).toBeGreaterThanOrEqual(4.5);
    }
});
