import { isRecord } from '../base/values';
import { Icon, type IconName } from '../ui/icon';
import { RecordSleeve } from '../ui/illustrations/record-sleeve';
import { PushKey } from '../ui/keys';
import { RemotePicture } from '../ui/remote-picture';
import { ScrollingText } from '../ui/scrolling-text';
import { type Component, UnusableRecord, wrongValue } from './component';
import { giveCommand } from './give-command';
import { type FaceProps, tileKind } from './kind';
import './audio-player.css';

export interface AudioPlayer {
  readonly isPlaying: boolean;
  readonly title: string;
  readonly image: string;
  readonly volume: number;
  readonly zones: readonly [one: boolean, two: boolean];
  readonly isShuffled: boolean;
  readonly isRepeated: boolean;
  /** How far the track has come, of 1, and in minutes and seconds; nothing while it rests. */
  readonly progress: number;
  readonly position: string;
}

const text = (value: unknown) => (typeof value === 'string' ? value : '');

export const secondsToMinAndSec = (seconds: number) =>
  `${Math.trunc(seconds / 60)}:${String(Math.trunc(seconds) % 60).padStart(2, '0')}`;

export function readAudioPlayer({ value, record }: Component): AudioPlayer {
  if ((value ?? null) !== null && typeof value !== 'string') throw wrongValue('String', value);
  const meta = isRecord(record.meta) ? record.meta : {};
  const { volume, position, duration } = meta;
  if (!Number.isInteger(volume)) throw new UnusableRecord('The player does not say how loud it is.');
  const isPlaying = value === 'playing';
  const hasPosition = isPlaying && typeof position === 'number';
  const share = hasPosition && (typeof duration === 'number' ? (duration > 0 ? position / duration : 0) : 1);
  return {
    isPlaying,
    title: text(meta.title),
    image: text(meta.image_url),
    volume: volume as number,
    zones: [meta.ZM === true, meta.Z2 === true],
    isShuffled: meta.shuffle === true,
    isRepeated: meta.loop === true,
    progress: Math.min(1, share || 0),
    position: hasPosition ? secondsToMinAndSec(position) : '',
  };
}

const speaker = (volume: number): IconName => {
  if (volume >= 60) return 'speaker-high';
  return volume > 30 ? 'speaker-low' : 'speaker-none';
};

const afterAnswerMs = 6000;

function Face({ component, value: player }: FaceProps<AudioPlayer>) {
  const { isPlaying, title, image, volume, zones, isShuffled, isRepeated, progress, position } = player;
  const toggle = () =>
    giveCommand(component, isPlaying ? { pause: [] } : { play: [] }, {
      wish: { value: isPlaying ? 'paused' : 'playing' },
      patienceMs: afterAnswerMs,
    });
  const lit = (isOn: boolean) => (isOn && isPlaying ? 'lit' : '');
  return (
    <div class={`player ${isPlaying ? 'playing' : ''}`}>
      <span class="well medallion sleeve">
        <RemotePicture url={image}>
          <RecordSleeve />
        </RemotePicture>
      </span>
      <span class="player-texts">
        <span class="player-name B17M">{component.name}</span>
        <ScrollingText class="A17L">{title}</ScrollingText>
        <span class="player-marks B15M">
          <b class={lit(zones[0])}>Z1</b>
          <b class={lit(zones[1])}>Z2</b>
          <Icon name="shuffle" weight="bold" class={lit(isShuffled)} />
          <Icon name="repeat" weight="bold" class={lit(isRepeated)} />
          <Icon name={speaker(volume)} weight="bold" />
          {volume}%
        </span>
      </span>
      <span class="player-keys">
        <PushKey
          label={`${component.name}: previous`}
          round
          small
          onClick={() => giveCommand(component, { previous: [] })}
        >
          <Icon name="skip-back" weight="fill" />
        </PushKey>
        <PushKey label={component.name} round lit={isPlaying} aria-pressed={isPlaying} onClick={toggle}>
          <Icon name={isPlaying ? 'pause' : 'play'} weight="fill" />
        </PushKey>
        <PushKey label={`${component.name}: next`} round small onClick={() => giveCommand(component, { next: [] })}>
          <Icon name="skip-forward" weight="fill" />
        </PushKey>
      </span>
      <span class="player-way" style={{ '--done': progress }} />
      <span class="player-time B15M">{position}</span>
    </div>
  );
}

/** Music: what plays, where, and how loud. */
export const audioPlayer = tileKind<AudioPlayer>({
  isRoundLeft: true,
  read: readAudioPlayer,
  Face,
  DeadFace: ({ component }) => (
    <>
      <span class="well medallion">
        <Icon name="music-notes" />
      </span>
      <span class="wide-texts B17M">{component.name}</span>
    </>
  ),
});
