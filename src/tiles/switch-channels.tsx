import { HubIcon } from '../ui/hub-icon';
import { PushKey } from '../ui/keys';
import { iconOfPart, wrongValue } from './component';
import { giveCommand } from './give-command';
import { tileKind } from './kind';

/** Several outputs on one rail. The hub always takes and gives all of them. */
export const switchChannels = (count: number) =>
  tileKind<readonly boolean[]>({
    shape: 'rail',
    read({ value }) {
      const channels = Array.isArray(value) ? value.slice(0, count) : [];
      if (channels.length < count || channels.some((channel) => typeof channel !== 'boolean'))
        throw wrongValue('List', value);
      return channels;
    },
    Face: ({ component, value: channels }) => (
      <>
        {channels.map((isOn, channel) => {
          const next = channels.map((other, at) => (at === channel ? !other : other));
          return (
            <PushKey
              key={channel}
              label={`${component.name} ${channel + 1}`}
              lit={isOn}
              onClick={() => giveCommand(component, { send: [next] }, { wish: { value: next } })}
            >
              <HubIcon slug={iconOfPart(component, channel)} active={isOn} />
            </PushKey>
          );
        })}
      </>
    ),
    DeadFace: ({ component }) => (
      <>
        {Array.from({ length: count }, (_, channel) => (
          <span key={channel} class="well socket">
            <HubIcon slug={iconOfPart(component, channel)} />
          </span>
        ))}
      </>
    ),
  });
