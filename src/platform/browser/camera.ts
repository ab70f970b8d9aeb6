import type { Camera } from '../camera';

export const browserCamera: Camera = {
  async open() {
    let stream: MediaStream;
    try {
      stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment' } });
    } catch (error) {
      return error instanceof DOMException && error.name === 'NotAllowedError' ? 'refused' : 'missing';
    }
    const view = document.createElement('video');
    Object.assign(view, { srcObject: stream, muted: true, playsInline: true, autoplay: true });
    const canvas = document.createElement('canvas');
    const context = canvas.getContext('2d', { willReadFrequently: true })!;
    return {
      view,
      captureFrame() {
        const { videoWidth: width, videoHeight: height } = view;
        if (!width) return undefined;
        Object.assign(canvas, { width, height });
        context.drawImage(view, 0, 0);
        return context.getImageData(0, 0, width, height);
      },
      close() {
        for (const track of stream.getTracks()) track.stop();
      },
    };
  },
};
