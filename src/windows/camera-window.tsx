import { CameraPicture } from '../tiles/ip-camera';
import { DetailWindow, type WindowProps } from './detail-window';
import './camera-window.css';

/** What a camera saw last, larger. */
export const CameraWindow = ({ component, close }: WindowProps) => (
  <DetailWindow record={component.record} worksAway close={close}>
    <div class="camera-feed">
      <CameraPicture component={component} />
    </div>
  </DetailWindow>
);
