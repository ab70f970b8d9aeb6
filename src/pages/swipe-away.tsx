import type { ComponentChildren } from 'preact';
import { useState } from 'preact/hooks';
import { Icon, type IconName } from '../ui/icon';
import { useFinger } from '../ui/use-finger';
import './swipe-away.css';

/** So much of the width a finger moves before it is clear where it is going. */
const hesitation = 0.03;
const enough = 0.4;

interface SwipeAwayProps {
  readonly children: ComponentChildren;
  /** What a swipe does. */
  readonly label: string;
  readonly icon: IconName;
  /** It has been swiped away, and its place closes. */
  readonly isGone: boolean;
  onAway(): void;
}

/**
 * A row that a finger can push out of the list, to either side. What that does stands behind it, and is a key for those
 * who have no finger on it.
 */
export function SwipeAway({ children, label, icon, isGone, onAway }: SwipeAwayProps) {
  const [isHeld, setHeld] = useState(false);
  /** Of the width, to the right. */
  const [moved, setMoved] = useState(0);
  const finger = useFinger({
    accepts: () => !isGone,
    onMove({ x }, from) {
      if (!isHeld && Math.abs(x - from.x) < hesitation) return;
      setHeld(true);
      setMoved(x - from.x);
    },
    onEnd() {
      setHeld(false);
      if (isHeld && Math.abs(moved) > enough) onAway();
    },
    onCancel: () => setHeld(false),
  });
  return (
    <div
      class={`swipe-away ${isHeld ? 'held' : ''} ${isGone ? 'gone' : ''} ${moved < 0 ? 'to-left' : ''}`}
      style={{ '--moved': isHeld ? `${100 * moved}%` : isGone ? `${moved < 0 ? -110 : 110}%` : '0%' }}
      {...finger}
    >
      <div>
        <div class="swiped">{children}</div>
        <button type="button" class="swipe-hint B22M" onClick={onAway}>
          <Icon name={icon} />
          {label}
        </button>
      </div>
    </div>
  );
}
