import type { ButtonHTMLAttributes, ComponentChildren } from 'preact';
import './keys.css';

interface KeyProps extends Omit<ButtonHTMLAttributes, 'label' | 'class'> {
  readonly children: ComponentChildren;
  readonly class?: string;
}

interface PushKeyProps extends KeyProps {
  /** What it does, for those who can't see its icon. */
  readonly label: string;
  /** Light stands behind it: it is on, or held. */
  readonly lit?: boolean;
  /** Round keys spring back, square ones stay. Only those that stay tell that they are pressed. */
  readonly round?: boolean;
  readonly small?: boolean;
}

/** A key with an icon on it. */
export function PushKey({
  label,
  lit = false,
  round = false,
  small = false,
  class: extra = '',
  ...rest
}: PushKeyProps) {
  return (
    <button
      type="button"
      aria-label={label}
      {...(!round && { 'aria-pressed': lit })}
      class={`cap push-key ${lit ? 'lit' : ''} ${round ? 'round' : ''} ${small ? 'small' : ''} ${extra}`}
      {...rest}
    />
  );
}

/** A key with a word on it. */
export function TextKey({ class: extra = '', ...rest }: KeyProps) {
  return <button type="button" class={`cap text-key ${extra}`} {...rest} />;
}
