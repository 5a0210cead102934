/** White text on the colour, and the colour on the pages' light grey, then have a contrast of 4.5 : 1, also in the sun. */
const readableLuminance = 0.15;

const channels = (color: string) => [1, 3, 5].map((place) => Number.parseInt(color.slice(place, place + 2), 16));

function luminance(rgb: number[]) {
  const [red = 0, green = 0, blue = 0] = rgb.map((channel) => (channel / 255) ** 2.2);
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** The colour itself where it is dark enough, else its next shade that is. Only "#rrggbb" can be read. */
export function readableShade(color: string): string {
  if (!/^#[\da-f]{6}$/i.test(color)) return color;
  const rgb = channels(color);
  const share = Math.min(1, (readableLuminance / luminance(rgb)) ** (1 / 2.2));
  if (share === 1) return color;
  return `#${rgb
    .map((channel) =>
      Math.floor(channel * share)
        .toString(16)
        .padStart(2, "0"),
    )
    .join("")}`;
}

/** Colours the application in the edition's theme. */
export const setThemeColor = (color: string) =>
  document.documentElement.style.setProperty("--van-primary-color", readableShade(color));
