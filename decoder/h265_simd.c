/* Where most of the time of 8-bit H.265 goes, with SIMD. The linker puts the set-up below in front of FFmpeg's. */
#include "config.h"
#include "libavcodec/hevcdsp.h"
#include "simd.h"

/* ---- inverse transform ---- */

/* For each place of the result, the factors of rows 0 and 2, 1 and 3, 4 and 6, 5 and 7, ... of blocks of 8, 16 and 32. */
static int32_t basis[3][16][16];

/* The standard's 90.5 * cos(step * pi / 64). */
static int cosine(int step) {
    static const int8_t quarter[33] = { 64, 90, 90, 90, 89, 88, 87, 85, 83, 82, 80, 78, 75, 73, 70, 67, 64,
                                        61, 57, 54, 50, 46, 43, 38, 36, 31, 25, 22, 18, 13, 9, 4, 0 };
    step %= 128;
    if (step > 64) step = 128 - step;
    return step > 32 ? -quarter[64 - step] : quarter[step];
}

static void fill_basis(void) {
    for (int size = 8; size <= 32; size *= 2)
        for (int place = 0; place < size / 2; place++)
            for (int i = 0; i < size / 2; i++) {
                int row = i / 2 * 4 + i % 2, step = (2 * place + 1) * 32 / size;
                basis[size / 16][place][i] = factors(cosine(row * step), cosine((row + 2) * step));
            }
}

/* Transforms the columns of a block into the rows of another. Most coefficients are 0, and are skipped. */
INLINE void transform_columns(int16_t *to, const int16_t *from, int size, int shift) {
    for (int x = 0; x < size; x += 8, to += 8 * size) {
        const Words *rows = (const Words *)(from + x);
        int step = size / 8, used = size;
        Words result[32];
        Wide pairs[16];
        while (used && !wasm_v128_any_true(rows[(used - 1) * step] | rows[(used - 2) * step] |
                                           rows[(used - 3) * step] | rows[(used - 4) * step])) used -= 4;
        if (!used) {
            for (int i = 0; i < size; i++) ((Words *)to)[i] = all(0);
            continue;
        }
        for (int row = 0; row < used; row += 4) {
            pairs[row / 2] = pair(rows[row * step], rows[(row + 2) * step]);
            pairs[row / 2 + 1] = pair(rows[(row + 1) * step], rows[(row + 3) * step]);
        }
        /* Even rows give both halves of the result the same, odd rows the opposite. */
        for (int place = 0; place < size / 2; place++) {
            Wide even = begin_sum(1 << (shift - 1)), odd = begin_sum(0);
            for (int i = 0; i < used / 2; i += 2) {
                even = add_products(even, pairs[i], basis[size / 16][place][i]);
                odd = add_products(odd, pairs[i + 1], basis[size / 16][place][i + 1]);
            }
            result[place] = end_sum((Wide){ even.low + odd.low, even.high + odd.high }, shift);
            result[size - 1 - place] = end_sum((Wide){ even.low - odd.low, even.high - odd.high }, shift);
        }
        for (int y = 0; y < size; y += 8) {
            transpose(result + y);
            for (int i = 0; i < 8; i++) *(Words *)(to + i * size + y) = result[y + i];
        }
    }
}

#define BLOCK_ROUTINES(size)                                                                 \
    static void idct_##size(int16_t *block, int col_limit) {                                 \
        int16_t half_way[size * size];                                                       \
        transform_columns(half_way, block, size, 7);                                         \
        transform_columns(block, half_way, size, 12);                                        \
    }                                                                                        \
    static void add_residual_##size(uint8_t *to, int16_t *residual, ptrdiff_t stride) {      \
        for (int y = 0; y < size; y++, to += stride)                                         \
            for (int x = 0; x < size; x += 8, residual += 8)                                 \
                store(to + x, wasm_i16x8_add_sat(load(to + x), *(Words *)residual), 8);      \
    }
BLOCK_ROUTINES(8)
BLOCK_ROUTINES(16)
BLOCK_ROUTINES(32)

/* ---- prediction from one earlier picture: 8 taps for luma, 4 for chroma ---- */

INLINE const int8_t *filter_of(int taps, int fraction) {
    return taps == 8 ? ff_hevc_qpel_filters[fraction - 1] : ff_hevc_epel_filters[fraction - 1];
}

/* A strip of eight columns, filtered along the step. */
INLINE void filter_strip(Words *to, const uint8_t *from, ptrdiff_t stride, ptrdiff_t step, int height, int taps, int fraction) {
    Words by[8];
    for (int i = 0; i < taps; i++) by[i] = all(filter_of(taps, fraction)[i]);
    from -= (taps / 2 - 1) * step;
    for (int y = 0; y < height; y++, from += stride) {
        Words sum = all(0);
        for (int i = 0; i < taps; i++) sum += load(from + i * step) * by[i];
        to[y] = sum;
    }
}

/* A strip of the prediction, at 64 times the pixels' scale. */
INLINE void predict_strip(Words *strip, const uint8_t *from, ptrdiff_t stride, int height, int mx, int my, int taps) {
    if (mx && my) {
        int32_t by[4];
        for (int i = 0; i < taps; i += 2) by[i / 2] = factors(filter_of(taps, my)[i], filter_of(taps, my)[i + 1]);
        filter_strip(strip, from - (taps / 2 - 1) * stride, stride, 1, height + taps - 1, taps, mx);
        for (int y = 0; y < height; y++) {
            Wide sum = begin_sum(0);
            for (int i = 0; i < taps; i += 2) sum = add_products(sum, pair(strip[y + i], strip[y + i + 1]), by[i / 2]);
            strip[y] = end_sum(sum, 6);
        }
    } else if (mx || my) {
        filter_strip(strip, from, stride, mx ? 1 : stride, height, taps, mx + my);
    } else {
        for (int y = 0; y < height; y++) strip[y] = load(from + y * stride) << 6;
    }
}

INLINE void predict(uint8_t *to, ptrdiff_t to_stride, const uint8_t *from, ptrdiff_t stride, int height,
                    int denom, int weight, int offset, int mx, int my, int width, int taps) {
    Words strip[MAX_PB_SIZE + 7];
    for (int x = 0; x < width; x += 8) {
        predict_strip(strip, from + x, stride, height, mx, my, taps);
        for (int y = 0; y < height; y++) {
            Words value = weight == 1 << denom
                ? (Words)wasm_i16x8_add_sat(strip[y], all(32)) >> 6
                : end_sum(add_products(begin_sum(0), pair(strip[y], all(1)), factors(weight, 32 << denom)), denom + 6);
            store(to + y * to_stride + x, wasm_i16x8_add_sat(value, all(offset)), width - x);
        }
    }
}

#define PREDICTIONS(name, taps)                                                                                    \
    static void weighted_##name(uint8_t *to, ptrdiff_t to_stride, uint8_t *from, ptrdiff_t stride, int height,     \
                                int denom, int weight, int offset, intptr_t mx, intptr_t my, int width) {          \
        predict(to, to_stride, from, stride, height, denom, weight, offset, mx, my, width, taps);                  \
    }                                                                                                              \
    static void plain_##name(uint8_t *to, ptrdiff_t to_stride, uint8_t *from, ptrdiff_t stride, int height,        \
                             intptr_t mx, intptr_t my, int width) {                                                \
        predict(to, to_stride, from, stride, height, 0, 1, 0, mx, my, width, taps);                                \
    }
PREDICTIONS(luma, 8)
PREDICTIONS(chroma, 4)

/* ---- sample adaptive offset ---- */

static void sao_edge(uint8_t *to, uint8_t *from, ptrdiff_t to_stride, int16_t *offsets, int direction, int width, int height) {
    enum { STRIDE = 2 * MAX_PB_SIZE + AV_INPUT_BUFFER_PADDING_SIZE };
    const int step = (int[]){ 1, STRIDE, STRIDE + 1, STRIDE - 1 }[direction];
    /* From a pixel below both its neighbours to one above both. */
    const v128_t by_shape = wasm_i8x16_make(offsets[1], offsets[2], offsets[0], offsets[3], offsets[4], 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0);
    for (int y = 0; y < height; y++, from += STRIDE, to += to_stride)
        for (int x = 0; x < width; x += 8) {
            Words pixel = load(from + x), before = load(from + x - step), after = load(from + x + step);
            /* A comparison that holds gives -1. */
            Words shape = 2 + (pixel < before) - (pixel > before) + (pixel < after) - (pixel > after);
            Words offset = (Words)wasm_i8x16_swizzle(by_shape, shape << 8) >> 8;
            store(to + x, pixel + offset, width - x);
        }
}

void __real_ff_hevc_dsp_init(HEVCDSPContext *c, int bit_depth);

void __wrap_ff_hevc_dsp_init(HEVCDSPContext *c, int bit_depth) {
    __real_ff_hevc_dsp_init(c, bit_depth);
    if (bit_depth != 8) return;
    fill_basis();
    c->idct[1] = idct_8;
    c->idct[2] = idct_16;
    c->idct[3] = idct_32;
    c->add_residual[1] = add_residual_8;
    c->add_residual[2] = add_residual_16;
    c->add_residual[3] = add_residual_32;
    for (int width = 0; width < 5; width++) c->sao_edge_filter[width] = sao_edge;
    for (int width = 0; width < 10; width++)
        for (int y = 0; y < 2; y++)
            for (int x = 0; x < 2; x++) {
                c->put_hevc_qpel_uni_w[width][y][x] = weighted_luma;
                c->put_hevc_epel_uni_w[width][y][x] = weighted_chroma;
                if (!x && !y) continue; /* a plain copy */
                c->put_hevc_qpel_uni[width][y][x] = plain_luma;
                c->put_hevc_epel_uni[width][y][x] = plain_chroma;
            }
}
