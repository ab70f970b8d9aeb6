import type { ComponentChildren } from 'preact';
import { useRef, useState } from 'preact/hooks';
import { Icon, type IconName } from '../ui/icon';
import { ownFinger } from '../ui/sortable';
import './swipe-away.css';

/** So far a finger moves before it is clear where it is going. */
const hesitationPixels = 10;
const enoughShare = 0.4;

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
  const finger = useRef<{ id: number; x: number; y: number } | undefined>(undefined);
  const [isHeld, setHeld] = useState(false);
  const [moved, setMoved] = useState(0);
  const letGo = () => {
    finger.current = undefined;
    setHeld(false);
  };
  return (
    <div
      class={`swipe-away ${isHeld ? 'held' : ''} ${isGone ? 'gone' : ''} ${moved < 0 ? 'to-left' : ''}`}
      style={{ '--moved': isHeld ? `${moved}px` : isGone ? `${moved < 0 ? -110 : 110}%` : '0px' }}
      {...ownFinger}
      onPointerDown={({ button, pointerId, clientX, clientY }) => {
        if (button === 0 && !isGone) finger.current = { id: pointerId, x: clientX, y: clientY };
      }}
      onPointerMove={({ currentTarget, pointerId, clientX, clientY }) => {
        const { id, x, y } = finger.current ?? {};
        if (id !== pointerId) return;
        const [across, along] = [clientX - x!, Math.abs(clientY - y!)];
        if (!isHeld) {
          if (along > hesitationPixels) finger.current = undefined;
          if (along > hesitationPixels || Math.abs(across) < hesitationPixels) return;
          currentTarget.setPointerCapture(pointerId);
          setHeld(true);
        }
        setMoved(across);
      }}
      onPointerUp={({ currentTarget }) => {
        if (isHeld && Math.abs(moved) > enoughShare * currentTarget.clientWidth) onAway();
        letGo();
      }}
      onPointerCancel={letGo}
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
