import { isRecord } from '../base/values';
import { HubIcon } from '../ui/hub-icon';
import { type Component, wrongValue } from './component';
import { tileKind } from './kind';
import { TileTexts } from './tile-texts';
import './slides.css';

/** The slats of a cover that moves up and down lie, those of one that moves sideways hang. */
export const movesUpAndDown = ({ config }: Component) =>
  ['up', 'down'].includes(String(config.open_direction).toLowerCase());

/** A cover that is set in its window. Here it is only a view. */
export const slides = tileKind({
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
