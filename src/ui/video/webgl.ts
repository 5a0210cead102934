import { containedIn, draw2D, get2D } from "./canvas2d.ts";

const vertexProgram = `
attribute vec4 aVertexPosition;
attribute vec2 aTextureCoord;
varying highp vec2 place;
void main() {
  gl_Position = aVertexPosition;
  place = aTextureCoord;
}`;

/** BT.601 with limited range; the last column folds in the offsets 16/256 and 128/256. */
const fragmentProgram = `
precision highp float;
varying highp vec2 place;
uniform sampler2D YTexture;
uniform sampler2D UTexture;
uniform sampler2D VTexture;
const mat4 toRGB = mat4(
  1.1643828125, 0.0, 1.59602734375, -0.87078515625,
  1.1643828125, -0.39176171875, -0.81296875, 0.52959375,
  1.1643828125, 2.017234375, 0.0, -1.081390625,
  0.0, 0.0, 0.0, 1.0);
void main() {
  gl_FragColor = vec4(texture2D(YTexture, place).x, texture2D(UTexture, place).x, texture2D(VTexture, place).x, 1.0) * toRGB;
}`;

const fullQuad = quad(1, 1);

/** A triangle strip of four corners. */
function quad(x: number, y: number) {
  return new Float32Array([x, y, 0, -x, y, 0, x, -y, 0, -x, -y, 0]);
}

/** One plane of a picture. */
export class Texture {
  private readonly gl: WebGLRenderingContext;
  private readonly texture: WebGLTexture;
  private unit = 0;

  constructor(gl: WebGLRenderingContext) {
    this.gl = gl;
    this.texture = gl.createTexture();
  }

  bind(unit: 0 | 1 | 2, program: WebGLProgram, sampler: string) {
    const { gl } = this;
    this.unit = gl.TEXTURE0 + unit;
    gl.activeTexture(this.unit);
    gl.bindTexture(gl.TEXTURE_2D, this.texture);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.LINEAR);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
    gl.uniform1i(gl.getUniformLocation(program, sampler), unit);
  }

  fill(width: number, height: number, bytes: Uint8Array) {
    const { gl } = this;
    gl.activeTexture(this.unit);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.LUMINANCE, width, height, 0, gl.LUMINANCE, gl.UNSIGNED_BYTE, bytes);
  }

  delete() {
    this.gl.deleteTexture(this.texture);
  }
}

/** Draws decoded pictures (planar YUV 4:2:0) on one canvas. */
export class WebGLPlayer {
  readonly canvas: HTMLCanvasElement;
  private readonly gl: WebGLRenderingContext | null;
  /** Draws where the browser has no WebGL, as on many computers without a graphics processor. */
  private readonly context2d: CanvasRenderingContext2D | null;
  /** Keeps the picture's aspect ratio between black bars; otherwise the picture fills the canvas. */
  private contain: boolean;
  private containKey = "";
  private program: WebGLProgram | null = null;
  private buffers: WebGLBuffer[] = [];
  private textures: Texture[] = [];
  private readonly left = new AbortController();

  constructor(canvas: HTMLCanvasElement, options: { contain?: boolean }, callback: (code: 1) => void) {
    this.canvas = canvas;
    this.contain = options.contain ?? false;
    // A slot without new pictures keeps showing its last one.
    const attributes = { preserveDrawingBuffer: true, antialias: false };
    this.gl = (canvas.getContext("webgl", attributes) ??
      canvas.getContext("experimental-webgl", attributes)) as WebGLRenderingContext | null;
    this.context2d = this.gl ? null : get2D(canvas);
    this.initGL(callback);
    this.watchContext(callback);
  }

  /** The drawing context, not the canvas. */
  getCanvas() {
    return this.gl ?? this.context2d;
  }

  setContain(flag: boolean) {
    if (flag === this.contain) return;
    this.contain = flag;
    this.containKey = "";
    if (!flag) this.shape(fullQuad);
  }

  renderFrame(picture: Uint8Array, width: number, height: number, lumaLength: number, chromaLength: number) {
    const { gl, context2d, canvas } = this;
    if (context2d) return draw2D(context2d, picture, width, height, this.contain);
    if (!gl) {
      console.log("[ER] Render frame failed due to WebGL not supported-->", gl);
      return;
    }
    gl.viewport(0, 0, canvas.width, canvas.height);
    if (this.contain) this.fit(width, height);

    const [luma, blue, red] = this.textures;
    const redStart = lumaLength + chromaLength;
    luma?.fill(width, height, picture.subarray(0, lumaLength));
    blue?.fill(width >> 1, height >> 1, picture.subarray(lumaLength, redStart));
    red?.fill(width >> 1, height >> 1, picture.subarray(redStart));
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
  }

  fullscreen() {
    const names = ["requestFullscreen", "webkitRequestFullscreen", "mozRequestFullScreen", "msRequestFullscreen"];
    if (!callFirst(this.canvas, names)) alert("This browser doesn't supporter fullscreen");
  }

  exitfullscreen() {
    const names = ["exitFullscreen", "webkitExitFullscreen", "mozCancelFullScreen", "msExitFullscreen"];
    if (!callFirst(document, names)) alert("Exit fullscreen doesn't work");
  }

  /** Gives back what the graphics processor holds; another renderer may follow on the same canvas. */
  destroy() {
    const { gl } = this;
    this.left.abort();
    if (!gl) return;
    for (const texture of this.textures) texture.delete();
    for (const buffer of this.buffers) gl.deleteBuffer(buffer);
    gl.deleteProgram(this.program);
    // A web view has only about 16 contexts, and one of a canvas that left the page would wait for the garbage collector.
    if (!this.canvas.isConnected) gl.getExtension("WEBGL_lose_context")?.loseContext();
  }

  /** A call or a long time in the background can take the context, with all that it holds; then it is set up anew. */
  private watchContext(callback: (code: 1) => void) {
    if (!this.getCanvas()) return;
    const { signal } = this.left;
    // Without this the browser never gives it back.
    this.canvas.addEventListener("webglcontextlost", (event) => event.preventDefault(), { signal });
    this.canvas.addEventListener("webglcontextrestored", () => this.initGL(callback), { signal });
    // A new size wipes the canvas.
    this.canvas.addEventListener("resize", () => callback(1), { signal });
  }

  private initGL(callback: (code: 1) => void) {
    const { gl } = this;
    if (!gl) {
      console.log("[ER] WebGL not supported.");
      return;
    }
    this.containKey = "";
    this.buffers = [];
    if (gl.isContextLost()) return;
    gl.pixelStorei(gl.UNPACK_ALIGNMENT, 1);
    const program = gl.createProgram();
    for (const [type, source] of [
      [gl.VERTEX_SHADER, vertexProgram],
      [gl.FRAGMENT_SHADER, fragmentProgram],
    ] as const) {
      const shader = gl.createShader(type) as WebGLShader;
      gl.shaderSource(shader, source);
      gl.compileShader(shader);
      gl.attachShader(program, shader);
      gl.deleteShader(shader);
    }
    gl.linkProgram(program);
    if (!gl.getProgramParameter(program, gl.LINK_STATUS)) console.log("[ER] Shader link failed.");
    gl.useProgram(program);
    this.program = program;

    this.attribute(gl, "aVertexPosition", 3, fullQuad);
    this.attribute(gl, "aTextureCoord", 2, new Float32Array([1, 0, 0, 0, 1, 1, 0, 1]));
    this.textures = (["YTexture", "UTexture", "VTexture"] as const).map((sampler, unit) => {
      const texture = new Texture(gl);
      texture.bind(unit as 0 | 1 | 2, program, sampler);
      return texture;
    });
    callback(1);
  }

  /** Loads one value list into a new buffer and points the program's attribute at it. */
  private attribute(gl: WebGLRenderingContext, name: string, size: number, values: Float32Array) {
    const buffer = gl.createBuffer();
    gl.bindBuffer(gl.ARRAY_BUFFER, buffer);
    gl.bufferData(gl.ARRAY_BUFFER, values, gl.STATIC_DRAW);
    const place = gl.getAttribLocation(this.program as WebGLProgram, name);
    gl.vertexAttribPointer(place, size, gl.FLOAT, false, 0, 0);
    gl.enableVertexAttribArray(place);
    this.buffers.push(buffer);
  }

  /** Blackens what lies beside the picture, and shapes the quad to its aspect ratio, only when that changes. */
  private fit(width: number, height: number) {
    const { canvas } = this;
    if (!(canvas.width && canvas.height && width && height)) return;
    const { x, y } = containedIn(canvas, width, height);
    this.blacken(x, y);
    const key = `${x.toFixed(4)}|${y.toFixed(4)}`;
    if (key === this.containKey) return;
    this.containKey = key;
    this.shape(quad(x, y));
  }

  /** Only the two bars: the screen may show the canvas between any two calls, so the last picture stays until the next. */
  private blacken(x: number, y: number) {
    const { gl, canvas } = this;
    if (!gl) return;
    const width = x < 1 ? Math.ceil((canvas.width * (1 - x)) / 2) : canvas.width;
    const height = x < 1 ? canvas.height : Math.ceil((canvas.height * (1 - y)) / 2);
    gl.clearColor(0, 0, 0, 1);
    gl.enable(gl.SCISSOR_TEST);
    for (const end of [0, 1]) {
      gl.scissor(end * (canvas.width - width), end * (canvas.height - height), width, height);
      gl.clear(gl.COLOR_BUFFER_BIT);
    }
    gl.disable(gl.SCISSOR_TEST);
  }

  private shape(corners: Float32Array) {
    const { gl } = this;
    const [vertexBuffer] = this.buffers;
    if (!gl || !vertexBuffer) return;
    gl.bindBuffer(gl.ARRAY_BUFFER, vertexBuffer);
    gl.bufferData(gl.ARRAY_BUFFER, corners, gl.DYNAMIC_DRAW);
  }
}

/** Calls the first of the names that the web view knows, with or without its maker's prefix. */
function callFirst(target: object, names: string[]): boolean {
  const name = names.find((name) => name in target);
  if (name) (target as Record<string, () => void>)[name]?.();
  return name !== undefined;
}
