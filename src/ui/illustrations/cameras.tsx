import { Hills, House, type Palette, Scene, Tree } from './pieces';

const evening: Palette = {
  sky: ['#2B3A4D', '#5C7284', '#A9B4B0', '#E6C9A8', '#F1B98A'],
  far: '#5F7B66',
  near: '#476650',
  ground: '#35513F',
  tree: '#24392F',
  wall: '#C9AD8A',
  roof: '#7E6A55',
};

export type CameraPlace = 'yard' | 'doorstep' | 'jetty';

/** What a camera sees at the end of the day. */
export function CameraStill({ place }: { place: CameraPlace }) {
  return (
    <Scene width={300} height={300} palette={evening} horizon={170}>
      <Hills width={300} y={168} rise={16} fill={evening.far} />
      {place === 'jetty' ? <Jetty /> : <Yard closeBy={place === 'doorstep'} />}
    </Scene>
  );
}

function Yard({ closeBy }: { closeBy: boolean }) {
  return (
    <g>
      <Hills width={300} y={190} rise={-12} fill={evening.near} />
      <Tree x={52} y={204} size={112} fill={evening.tree} />
      <Tree x={86} y={206} size={84} fill={evening.tree} />
      <path
        d={closeBy ? 'M150 210h60l70 90H60Z' : 'M196 206h18c10 30-60 40-30 94h-84c10-60 90-60 96-94Z'}
        fill="#B99E80"
      />
      <House
        x={closeBy ? 180 : 206}
        y={210}
        width={closeBy ? 150 : 104}
        height={closeBy ? 82 : 50}
        palette={evening}
        windows="ll"
        door={closeBy}
      />
      {!closeBy && (
        <path d="M0 246H84M0 262H84M8 276V234M28 276V234M48 276V234M68 276V234" stroke="#C7B79F" stroke-width="4" />
      )}
    </g>
  );
}

function Jetty() {
  return (
    <g>
      <rect y="184" width="300" height="116" fill="#4C6E78" />
      <path
        d="M20 204H110M180 220H284M30 262H90"
        stroke="#F1C79C"
        stroke-width="3"
        stroke-linecap="round"
        opacity=".5"
      />
      <path d="M132 188H168L214 300H86Z" fill="#7E6A55" />
      <path d="M128 204H172M121 222H179M113 244H187M104 270H196" stroke="#574838" stroke-width="3" />
      <path d="M220 214H276L266 230H232Z" fill={evening.tree} />
      <Tree x={30} y={188} size={70} fill={evening.tree} />
      <Tree x={58} y={188} size={52} fill={evening.tree} />
    </g>
  );
}
