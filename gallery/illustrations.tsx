import { CameraStill } from '../src/ui/illustrations/cameras';
import { CabinCover, HomeCover, StreetCover } from '../src/ui/illustrations/covers';
import { HeaderPicture } from '../src/ui/illustrations/headers';
import { Gables, HouseMark } from '../src/ui/illustrations/house-mark';
import { Portrait } from '../src/ui/illustrations/people';
import { SoilPicture } from '../src/ui/illustrations/soils';

const headers = ['all', 'climate', 'security', 'lighting', 'other'] as const;
const places = ['yard', 'doorstep', 'jetty', 'hall', 'garage'] as const;
const soils = ['loamy', 'silty', 'sandy', 'clay', 'peaty', 'chalky'] as const;

/** Every picture that the app draws itself. */
export function IllustrationSheet() {
  return (
    <div class="specimens">
      {[<HomeCover key="home" />, <StreetCover key="street" />, <CabinCover key="cabin" />].map((cover) => (
        <div key={cover.key} class="picture cover">
          {cover}
        </div>
      ))}
      {headers.map((kind) => (
        <div key={kind} class="picture header">
          <HeaderPicture kind={kind} />
        </div>
      ))}
      {headers.map((kind) => (
        <div key={kind} class="picture wide">
          <HeaderPicture kind={kind} wide />
        </div>
      ))}
      {places.map((place) => (
        <div key={place} class="picture still">
          <CameraStill place={place} />
        </div>
      ))}
      {soils.map((soil) => (
        <div key={soil} class="picture header">
          <SoilPicture soil={soil} />
        </div>
      ))}
      {[0, 1, 2, 3, 4].map((who) => (
        <div key={who} class="picture portrait">
          <Portrait who={who} />
        </div>
      ))}
      <div class="picture portrait">
        <HouseMark />
      </div>
      <div class="picture cover">
        <Gables />
      </div>
    </div>
  );
}
