import drawings from 'virtual:icons';
import type names from './icons/names.json';
import { type OwnIcon, ownDrawing } from './icons/own';

export type IconName = keyof typeof names | OwnIcon;

interface IconProps {
  readonly name: IconName;
  /** `regular` at rest, `fill` when on or chosen, `bold` where it is small. */
  readonly weight?: 'regular' | 'fill' | 'bold';
  /** What it says, where no word beside it does. */
  readonly label?: string;
  readonly class?: string;
}

/** What is made of mere lines can't be filled: there it is bold. */
const drawing = (name: IconName, weight: string) =>
  ownDrawing(name, weight) ??
  drawings.get(`${name} ${weight}`) ??
  (weight === 'fill' ? drawings.get(`${name} bold`) : undefined);

/** As large as the text around it, and in its colour. */
export function Icon({ name, weight = 'regular', label, class: className }: IconProps) {
  const found = drawing(name, weight);
  return (
    <svg
      class={className}
      width="1em"
      height="1em"
      viewBox="0 0 256 256"
      fill="currentColor"
      focusable="false"
      {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })}
      // The gallery's check finds what was forgotten in the list of icons.
      {...(found === undefined && { 'data-missing': `${name} ${weight}` })}
      // Our own drawings, fixed when the app is built; a hub's are never put into the page.
      dangerouslySetInnerHTML={{ __html: found ?? drawing(name, 'fill') ?? '' }}
    />
  );
}
