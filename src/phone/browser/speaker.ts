const RATE = 8000;
/** Pieces that arrive late must not leave gaps; more than this much sound in hand is dropped. In seconds. */
const RESERVE = 0.2;
const LONGEST_DELAY = 1;

/** Plays the sound of a stream, G.711 A-law. */
export function createSpeaker() {
  let context: AudioContext | undefined;
  let end = 0;
  return {
    /** For the tap that asks for sound: that may come much later, when browsers let none begin. */
    wake() {
      context ??= new AudioContext();
      context.resume().catch(() => {});
    },
    play(samples: Uint8Array) {
      if (samples.length === 0) return;
      context ??= new AudioContext();
      if (end > context.currentTime + LONGEST_DELAY) return;
      if (end < context.currentTime) end = context.currentTime + RESERVE;
      const buffer = context.createBuffer(1, samples.length, RATE);
      buffer.copyToChannel(Float32Array.from(samples, decodeAlaw), 0);
      const source = new AudioBufferSourceNode(context, { buffer });
      source.connect(context.destination);
      source.start(end);
      end += buffer.duration;
    },
  };
}

function decodeAlaw(byte: number): number {
  const code = byte ^ 0x55;
  const exponent = (code >> 4) & 7;
  const mantissa = ((code & 15) << 4) + 8;
  const value = exponent === 0 ? mantissa : (mantissa + 0x100) << (exponent - 1);
  return (code & 0x80 ? value : -value) / 0x8000;
}
