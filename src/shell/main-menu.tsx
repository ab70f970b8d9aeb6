import { leaveHome, refreshHome } from '../hub/leaving';
import { platform } from '../platform/platform';
import { InstanceControlPanel } from '../state/instance-control-panel';
import { type Layer, Layers } from '../state/layers';
import { MainScreen } from '../state/main-screen';
import { CheckBox, Wire } from '../ui/choices';
import { CornerMenu } from '../ui/corner-menu';
import { Icon } from '../ui/icon';
import { MenuRow } from '../ui/rows';
import { switchTheme, type ThemeName } from '../ui/theme';
import { startDemo } from './demo-house';

const themes: { value: ThemeName; label: string }[] = [
  { value: 'dark', label: 'DARK' },
  { value: 'light', label: 'LIGHT' },
];

/** What concerns the whole home. */
export function MainMenu({ layer }: { layer: Layer<'main-menu'> }) {
  const close = () => layer.close();

  async function switchInstance() {
    const question = { message: 'Are you sure you want to switch instance?', left: 'Cancel' };
    const answer = await Layers.show('question', question);
    close();
    if (answer === 'ok' && MainScreen.home) await leaveHome(MainScreen.home);
  }

  function refresh() {
    close();
    if (MainScreen.demoMode) startDemo();
    else if (MainScreen.home) void refreshHome(MainScreen.home);
  }

  return (
    <CornerMenu label="Menu" onDismiss={close}>
      <div class="menu-row B22M">
        <Icon name="palette" />
        Theme
      </div>
      <Wire label="Theme" choices={themes} value={MainScreen.themeName} onChange={switchTheme} />
      <div class="menu-check">
        <span class="menu-row B22M">
          <Icon name="house-line" />
          Show all components
        </span>
        <CheckBox
          label="Show all components"
          checked={InstanceControlPanel.showHiddenComponents}
          onChange={(checked) => {
            InstanceControlPanel.showHiddenComponents = checked;
            // The tick is to be seen before the menu goes.
            platform.clock.after(170, close);
          }}
        />
      </div>
      <MenuRow icon="shuffle" onClick={switchInstance}>
        Switch Instance
      </MenuRow>
      <MenuRow icon="arrows-clockwise" onClick={refresh}>
        Refresh
      </MenuRow>
    </CornerMenu>
  );
}
