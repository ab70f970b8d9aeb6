import { CameraPicture } from '../tiles/ip-camera';
import { DetailWindow } from './detail-window';
import type { WindowProps } from './windows';
import './camera-window.css';

/** What a camera saw last, larger. */
export const CameraWindow = ({ component, close }: WindowProps) => (
  <DetailWindow record={component.record} worksAway close={close}>
    <div class="camera-feed">
      <CameraPicture component={component} />
    </div>
  </DetailWindow>
);
