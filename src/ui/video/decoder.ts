/*
 * Passes the page's requests to a WebAssembly decoder and posts its pictures and sound back.
 * Requests wait in a queue until `onWasmLoaded` has registered the two callbacks, then run in the
 * order they came. Init must come before data, since it allocates the one feed buffer that video
 * and sound share, and open hands the callbacks to the module. A video packet passes the late
 * gate, is copied into the heap and decoded, and the callback posts a copy of each picture.
 */
import { createLateGate } from "./lateGate.ts";
import { Logger } from "./logger.ts";
import { request, response, type WorkerRequest, type WorkerResponse } from "./messages.ts";

/** The calls of the decoder module (see decoder/decoder.c). Addresses are places in its heap. */
export interface DecoderModule {
  HEAPU8: Uint8Array;
  HEAP32: Int32Array;
  _malloc(bytes: number): number;
  _free(address: number): void;
  /**
   * Gives the number under which compiled code can call the function. In the signature "v" stands
   * for no result and each "i" for a 32-bit integer argument.
   */
  addFunction(callback: (...values: number[]) => void, signature: string): number;
  _initDecoder(sizeHint: number, logLevel: number): number;
  _uninitDecoder(): number;
  _openDecoder(mode: 1, parameters: number, count: 7, video: number, audio: number): number;
  _sendData(address: number, bytes: number, type: number, slot: number): number;
  _decoderAudio(address: number, bytes: number, type: number): number;
  _decodeOnePacket(): number;
}

const END_OF_DATA = 7;

/** One worker's decoder: answers the page's requests with calls of the decoder module. */
export class Decoder {
  private readonly logger = new Logger("Decoder");
  private readonly coreLogLevel = 1;
  private readonly isInTime = createLateGate();
  private readonly post: (message: WorkerResponse, transfer?: Transferable[]) => void;
  /**
   * Unset until `onWasmLoaded`; `onMessage` lets no request through to it before.
   */
  private module!: DecoderModule;
  private wasmLoaded = false;
  /** What arrived before the module was ready. */
  private tmpReqQue: WorkerRequest[] = [];
  /** The feed buffer: each packet is copied to its start. */
  private cacheBuffer = 0;
  private cacheSize = 0;
  /** The number of the stream that each slot decodes. */
  private readonly streams: (number | undefined)[] = [];
  /** A picture that the page is done with: getting fresh memory for each can take as long as decoding it. */
  private spare: Uint8Array | undefined;
  private decodeTimer: ReturnType<typeof setInterval> | undefined;
  private videoCallback = 0;
  private audioCallback = 0;

  constructor(post: (message: WorkerResponse, transfer?: Transferable[]) => void) {
    this.post = post;
  }

  onMessage(message: WorkerRequest) {
    if (this.wasmLoaded) this.processReq(message);
    else this.cacheReq(message);
  }

  onWasmLoaded(module: DecoderModule) {
    this.logger.logInfo("Ql loaded success");
    this.module = module;
    this.wasmLoaded = true;
    this.videoCallback = module.addFunction((address, bytes, index, w, h) => {
      // The page gets the whole array, so a spare must match to the byte: a larger one would carry
      // old data at its end.
      const d = this.spare?.length === bytes ? this.spare : new Uint8Array(bytes);
      // Posting moves the spare's memory to the page, so a second picture from the same packet
      // must not use it.
      this.spare = undefined;
      d.set(module.HEAPU8.subarray(address, address + bytes));
      this.post({ t: response.kVideoFrame, s: 0, d, w, h, index, stream: this.streams[index] }, [d.buffer]);
    }, "viiiii");
    this.audioCallback = module.addFunction((address, bytes, action) => {
      if (action !== 4) return;
      // `slice` copies, where `subarray` would give a view of the heap, whose memory can't be
      // handed over.
      const d = module.HEAPU8.slice(address, address + bytes);
      this.post({ t: response.kAudioFrame3, d, action }, [d.buffer]);
    }, "viii");
    // Comes last, because a queued open request already needs the module and both callbacks.
    for (const message of this.tmpReqQue.splice(0)) this.processReq(message);
  }

  private cacheReq(message: WorkerRequest) {
    this.tmpReqQue.push(message);
    this.logger.logInfo(`Temp cache req ${message.t}.`);
  }

  private processReq(message: WorkerRequest) {
    switch (message.t) {
      case request.kInitDecoderReq:
        return this.initDecoder(message.s, message.c);
      case request.kUninitDecoderReq:
        return this.uninitDecoder();
      case request.kOpenDecoderReq:
        return this.openDecoder();
      case request.kCloseDecoderReq:
        return;
      case request.kFeedDataReq0:
        // Both are set before the packet is sent, because the picture callback reads them while
        // `_sendData` runs.
        this.spare = message.spare;
        this.streams[message.ch] = message.stream;
        if (this.isInTime(message)) this.sendData(message.d, message.type, message.ch);
        return;
      case request.kFeedDataReq4:
        return this.sendAudio(message.d, message.type);
      case request.kStartDecodingReq:
        return this.startDecoding(message.i);
      case request.kPauseDecodingReq:
        return this.pauseDecoding();
      default:
        this.logger.logError(`Unsupport messsage ${(message as { t: unknown }).t}`);
    }
  }

  private initDecoder(sizeHint: number, bufferSize: number) {
    // A repeated init would otherwise lose the address of the old buffer and leak it.
    this.releaseBuffer();
    const e = this.module._initDecoder(sizeHint, this.coreLogLevel);
    this.logger.logInfo(`initDecoder return ${e}.`);
    if (e === 0) {
      this.cacheBuffer = this.module._malloc(bufferSize);
      // `_malloc` gives 0 when the heap is full. The size then stays 0, so that `fillBuffer` drops
      // the data and doesn't write to address 0.
      this.cacheSize = this.cacheBuffer ? bufferSize : 0;
    }
    this.post({ t: response.kInitDecoderRsp, e });
  }

  private uninitDecoder() {
    this.logger.logInfo(`Uninit ffmpeg decoder return ${this.module._uninitDecoder()}.`);
    this.releaseBuffer();
  }

  private openDecoder() {
    // Room for the seven 32-bit numbers that the module fills in: 7 × 4 bytes.
    const block = this.module._malloc(28);
    const e = this.module._openDecoder(1, block, 7, this.videoCallback, this.audioCallback);
    this.logger.logInfo(`openDecoder return ${e}`);
    if (e === 0) {
      // HEAP32 counts in steps of four bytes, so a block at address 1024 begins at index 256. The
      // numbers must be read before the block is freed.
      const [d = 0, p = 0, w = 0, h = 0, f = 0, c = 0, r = 0] = this.module.HEAP32.subarray(block / 4);
      this.post({ t: response.kOpenDecoderRsp, e, v: { d, p, w, h }, a: { f, c, r } });
    } else {
      this.post({ t: response.kOpenDecoderRsp, e });
    }
    this.module._free(block);
  }

  private sendData(packet: Uint8Array, type: number, slot: number) {
    if (this.fillBuffer(packet)) this.module._sendData(this.cacheBuffer, packet.length, type, slot);
  }

  private sendAudio(data: Uint8Array, type: number) {
    if (this.fillBuffer(data)) this.module._decoderAudio(this.cacheBuffer, data.length, type);
  }

  /** Data that the buffer can't hold is dropped. */
  private fillBuffer(data: Uint8Array): boolean {
    if (data.length > this.cacheSize) {
      this.logger.logError(`Dropped ${data.length} bytes, the feed buffer holds ${this.cacheSize}.`);
      return false;
    }
    // Overwrites the packet before, so the buffer needs room for the largest single packet, not
    // for a queue.
    this.module.HEAPU8.set(data, this.cacheBuffer);
    return true;
  }

  private releaseBuffer() {
    if (this.cacheBuffer) this.module._free(this.cacheBuffer);
    // Cleared so that an init after an uninit doesn't free the same address twice.
    this.cacheBuffer = 0;
    this.cacheSize = 0;
  }

  private startDecoding(interval: number) {
    // Without this an earlier interval would go on with no handle left to stop it.
    this.pauseDecoding();
    this.decodeTimer = setInterval(() => this.decode(), interval);
  }

  private decode() {
    // Any other result, errors included, leaves the timer running for the next step.
    if (this.module._decodeOnePacket() !== END_OF_DATA) return;
    this.logger.logInfo("Decoder finished.");
    this.pauseDecoding();
    this.post({ t: response.kDecodeFinishedEvt });
  }

  private pauseDecoding() {
    clearInterval(this.decodeTimer);
    this.decodeTimer = undefined;
  }
}
