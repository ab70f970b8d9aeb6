import './meadow.css';

const blades = 64;

/** One blade after the other, each a little different and always the same. */
const grass = Array.from({ length: blades }, (_, at) => {
  const wild = (Math.sin(at * 12.9898) * 43758.5453) % 1;
  const height = 4 + Math.abs(wild) * 8;
  const left = (at * 100) / blades;
  return `M${left.toFixed(1)} 13L${(left + 0.9 + wild * 1.6).toFixed(1)} ${(12 - height).toFixed(1)}L${(left + 2).toFixed(1)} 13Z`;
}).join('');

/** Seen through round glass: the grass stands as high as the soil is moist. */
export function Meadow({ moisturePercent }: { moisturePercent: number }) {
  return (
    <span class="meadow" style={{ '--moist': Math.min(100, Math.max(0, moisturePercent)) / 100 }}>
      <span class="meadow-grass">
        <svg viewBox="0 0 100 12" preserveAspectRatio="none" aria-hidden="true" focusable="false">
          <path d={grass} />
        </svg>
      </span>
    </span>
  );
}
