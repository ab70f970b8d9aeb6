import { isRecord, type JsonRecord } from '../base/values';
import { HubIcon } from '../ui/hub-icon';
import type { Component } from './component';
import { tileKind } from './kind';
import { Age } from './tile-texts';
import './state-select.css';

/** The option at which a selector stands; the first, where two have its slug. */
function chosenOption({ config, value }: Pick<Component, 'config' | 'value'>): JsonRecord | undefined {
  const states: unknown[] = Array.isArray(config.states) ? config.states : [];
  return states.filter(isRecord).find(({ slug }) => slug === value);
}

/** One of several modes. */
export const stateSelect = tileKind<JsonRecord | undefined>({
  shape: 'round-left',
  read: chosenOption,
  Face: ({ component, value: option }) => <Mode component={component} option={option} />,
  DeadFace: ({ component }) => <Mode component={component} option={chosenOption(component)} />,
});

function Mode({ component, option }: { component: Component; option: JsonRecord | undefined }) {
  const { name, icon, lastChange, isAlive } = component;
  return (
    <>
      <span class="well medallion mode-icon">
        <HubIcon slug={typeof option?.icon === 'string' ? option.icon : icon} active={isAlive} />
      </span>
      <span class="mode-name B17M">{name}</span>
      <span class="mode A25L">{typeof option?.name === 'string' ? option.name : '---'}</span>
      <Age since={lastChange} />
    </>
  );
}
