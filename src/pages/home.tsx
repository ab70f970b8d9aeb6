import { useState } from 'preact/hooks';
import { Model, useOwnModel } from '../base/model';
import { steadyList } from '../base/steady';
import { showPage } from '../state/current-page';
import { HomeScreen } from '../state/home-screen';
import { Icon } from '../ui/icon';
import { useHighlightedInView } from './highlighted';
import { recordWithTile } from './rooms-content';
import { TileWrap } from './tile-wrap';
import './home.css';

/** While a tile is carried a dustbin stands at the foot of the page. */
class HomeScreenState extends Model {
  isCarrying = false;
  isOverDustbin = false;

  override start() {
    this.#leaveEmpty();
    // The carried tile hangs on the page's body, outside of this view.
    const { classList } = document.body;
    this.watch(
      () => this.isOverDustbin,
      (isOver: boolean) => classList.toggle('throwing', isOver),
    );
    this.own(() => classList.remove('throwing'));
  }

  carry(isOverDustbin: boolean) {
    this.isCarrying = true;
    this.isOverDustbin = isOverDustbin;
  }

  /** True when the tile went into the dustbin. */
  drop(id: string): boolean {
    const isThrown = this.isOverDustbin;
    this.isCarrying = false;
    this.isOverDustbin = false;
    if (isThrown) HomeScreen.remove(id);
    this.#leaveEmpty();
    return isThrown;
  }

  /** An empty dashboard leads back to the rooms. */
  #leaveEmpty() {
    if (!HomeScreen.homeScreenWidgetsIdList.length) showPage('rooms');
  }
}

/** The user's own choice of tiles, in his order. */
export function HomeScreenView() {
  const home = useOwnModel(() => new HomeScreenState());
  const [shown] = useState(() => steadyList(() => HomeScreen.homeScreenWidgetsIdList.filter(recordWithTile)));
  useHighlightedInView();
  return (
    <div class="dashboard">
      <TileWrap
        ids={shown.value}
        onMove={(ids, from, to) => HomeScreen.move(ids, from, to)}
        onCarry={(_id, x, y) => home.carry(document.elementFromPoint(x, y)?.closest('.dustbin') != null)}
        onDrop={(id) => home.drop(id)}
      />
      {home.isCarrying && (
        <div class="dustbin">
          <span class="cap round">
            <Icon name="trash" />
          </span>
        </div>
      )}
    </div>
  );
}
