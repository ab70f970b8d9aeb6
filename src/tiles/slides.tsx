import { isRecord } from '../base/values';
import { HubIcon } from '../ui/hub-icon';
import { wrongValue } from './component';
import { movesUpAndDown, positionInHistory } from './cover';
import { tileKind } from './kind';
import { TileTexts } from './tile-texts';
import './slides.css';

/** A cover that is set in its window. Here it is only a view. */
export const slides = tileKind({
  window: 'cover',
  look: 'slides',
  inHistory: positionInHistory,
  read({ value }) {
    if (!isRecord(value)) throw wrongValue('Map', value);
  },
  Face: ({ component }) => (
    <>
      <TileTexts component={component} />
      <span class={`tile-control slats ${movesUpAndDown(component) ? '' : 'hanging'}`}>
        <span>
          <HubIcon slug={component.icon} active />
        </span>
      </span>
    </>
  ),
});
