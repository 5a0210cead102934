/* Where most of the time of 8-bit H.264 goes, with SIMD. The linker puts the set-ups below in front of FFmpeg's. */
#include "config.h"
#include "libavcodec/h264chroma.h"
#include "libavcodec/h264dsp.h"
#include "libavcodec/h264qpel.h"
#include "simd.h"

/* ---- prediction from one earlier picture ---- */

/* Half a step on, at 32 times the pixels' scale. */
INLINE Words six_taps(const uint8_t *from, ptrdiff_t step) {
    return load(from - 2 * step) + load(from + 3 * step) - 5 * (load(from - step) + load(from + 2 * step)) +
           20 * (load(from) + load(from + step));
}

INLINE Words to_pixel(Words value) { return clamp(value, all(0), all(255)); }
INLINE Words half_step(const uint8_t *from, ptrdiff_t step) { return to_pixel((six_taps(from, step) + 16) >> 5); }

/* Half a step down from six rows that are half a step to the right. */
INLINE Words centre(const Words *rows) {
    Wide sum = add_products(begin_sum(0), pair(rows[0] + rows[5], rows[1] + rows[4]), factors(1, -5));
    return to_pixel(end_sum(add_products(sum, pair(rows[2] + rows[3], all(1)), factors(20, 512)), 10));
}

/* A place in quarter pixels is the mean of the two nearest whole or half places. */
INLINE void predict_luma(uint8_t *to, const uint8_t *from, ptrdiff_t stride, int size, int mx, int my) {
    const int needs_centre = mx && my && (mx == 2 || my == 2);
    for (int x = 0; x < size; x += 8) {
        Words rows[16 + 5];
        if (needs_centre)
            for (int y = 0; y < size + 5; y++) rows[y] = six_taps(from + (y - 2) * stride + x, 1);
        for (int y = 0; y < size; y++) {
            const uint8_t *at = from + y * stride + x, *right = at + (mx == 3), *below = at + (my == 3) * stride;
            Words one = needs_centre ? centre(rows + y) : mx ? half_step(below, 1) : half_step(at, stride);
            Words other = mx % 2 ? (my ? half_step(right, stride) : load(right))
                        : my % 2 ? (mx ? half_step(below, 1) : load(below))
                        : one;
            store(to + y * stride + x, wasm_u16x8_avgr(one, other), 8);
        }
    }
}

#define EACH_PLACE(DO) DO(1) DO(2) DO(3) DO(4) DO(5) DO(6) DO(7) DO(8) DO(9) DO(10) DO(11) DO(12) DO(13) DO(14) DO(15)
#define LUMA(size, place)                                                                     \
    static void luma_##size##_##place(uint8_t *to, const uint8_t *from, ptrdiff_t stride) {   \
        predict_luma(to, from, stride, size, place % 4, place / 4);                           \
    }
#define DEFINE_LUMA(place) LUMA(16, place) LUMA(8, place)
EACH_PLACE(DEFINE_LUMA)

INLINE void predict_chroma(uint8_t *to, const uint8_t *from, ptrdiff_t stride, int height, int mx, int my, int width) {
    Words above = load(from) * all(8 - mx) + load(from + 1) * all(mx);
    for (; height > 0; height--, to += stride) {
        from += stride;
        Words below = load(from) * all(8 - mx) + load(from + 1) * all(mx);
        store(to, (above * all(8 - my) + below * all(my) + 32) >> 6, width);
        above = below;
    }
}

static void chroma_8(uint8_t *to, uint8_t *from, ptrdiff_t stride, int height, int mx, int my) {
    predict_chroma(to, from, stride, height, mx, my, 8);
}

static void chroma_4(uint8_t *to, uint8_t *from, ptrdiff_t stride, int height, int mx, int my) {
    predict_chroma(to, from, stride, height, mx, my, 4);
}

static void weigh_8(uint8_t *block, ptrdiff_t stride, int height, int denom, int weight, int offset) {
    Words added = all(offset * (1 << denom) + (1 << denom >> 1));
    for (; height > 0; height--, block += stride)
        store(block, wasm_i16x8_shr(wasm_i16x8_add_sat(load(block) * all(weight), added), denom), 8);
}

static void weigh_16(uint8_t *block, ptrdiff_t stride, int height, int denom, int weight, int offset) {
    weigh_8(block, stride, height, denom, weight, offset);
    weigh_8(block + 8, stride, height, denom, weight, offset);
}

/* ---- deblocking, but for the strongest edges ---- */

/* A comparison that holds gives -1. */
INLINE Words is_near(Words a, Words b, int limit) { return (Words)wasm_i16x8_abs(a - b) < all(limit); }

/* Eight places of an edge, which lies between lines 3 and 4. A negative limit leaves its place alone. */
INLINE void smooth(Words lines[8], int alpha, int beta, Words limit, int is_luma) {
    Words p2 = lines[1], p1 = lines[2], p0 = lines[3], q0 = lines[4], q1 = lines[5], q2 = lines[6];
    Words is_on = (limit >= 0) & is_near(p0, q0, alpha) & is_near(p1, p0, beta) & is_near(q1, q0, beta);
    if (is_luma) {
        Words mean = wasm_u16x8_avgr(p0, q0), p_flat = is_near(p2, p0, beta), q_flat = is_near(q2, q0, beta);
        lines[2] += clamp(((p2 + mean) >> 1) - p1, -limit, limit) & is_on & p_flat;
        lines[5] += clamp(((q2 + mean) >> 1) - q1, -limit, limit) & is_on & q_flat;
        limit -= p_flat + q_flat;
    }
    Words delta = clamp(((q0 - p0) * 4 + p1 - q1 + 4) >> 3, -limit, limit) & is_on;
    lines[3] += delta;
    lines[4] -= delta;
}

INLINE void deblock(uint8_t *edge, ptrdiff_t stride, int alpha, int beta, Words limit, int is_luma, int is_upright) {
    uint8_t *first = edge - 4 * (is_upright ? 1 : stride);
    Words lines[8];
    if (!wasm_v128_any_true(limit >= 0)) return;
    for (int i = 0; i < 8; i++) lines[i] = load(first + i * stride);
    if (is_upright) transpose(lines);
    smooth(lines, alpha, beta, limit, is_luma);
    if (is_upright) transpose(lines);
    for (int i = 0; i < 8; i++)
        if (is_upright || (i >= 3 - is_luma && i <= 4 + is_luma)) store(first + i * stride, lines[i], 8);
}

#define DEBLOCKING(name, is_upright)                                                                              \
    static void name##_luma_edge(uint8_t *edge, ptrdiff_t stride, int alpha, int beta, int8_t *tc) {              \
        for (int half = 0; half < 2; half++, tc += 2, edge += 8 * (is_upright ? stride : 1))                      \
            deblock(edge, stride, alpha, beta, (Words){ tc[0], tc[0], tc[0], tc[0], tc[1], tc[1], tc[1], tc[1] }, \
                    1, is_upright);                                                                               \
    }                                                                                                             \
    static void name##_chroma_edge(uint8_t *edge, ptrdiff_t stride, int alpha, int beta, int8_t *tc) {            \
        Words limit = { tc[0], tc[0], tc[1], tc[1], tc[2], tc[2], tc[3], tc[3] };                                 \
        deblock(edge, stride, alpha, beta, limit | (limit == 0), 0, is_upright);                                  \
    }
DEBLOCKING(level, 0)
DEBLOCKING(upright, 1)

void __real_ff_h264qpel_init(H264QpelContext *c, int bit_depth);
void __real_ff_h264chroma_init(H264ChromaContext *c, int bit_depth);
void __real_ff_h264dsp_init(H264DSPContext *c, int bit_depth, int chroma_format);

void __wrap_ff_h264qpel_init(H264QpelContext *c, int bit_depth) {
    __real_ff_h264qpel_init(c, bit_depth);
    if (bit_depth != 8) return;
#define USE_LUMA(place) c->put_h264_qpel_pixels_tab[0][place] = luma_16_##place, c->put_h264_qpel_pixels_tab[1][place] = luma_8_##place;
    EACH_PLACE(USE_LUMA)
}

void __wrap_ff_h264chroma_init(H264ChromaContext *c, int bit_depth) {
    __real_ff_h264chroma_init(c, bit_depth);
    if (bit_depth != 8) return;
    c->put_h264_chroma_pixels_tab[0] = chroma_8;
    c->put_h264_chroma_pixels_tab[1] = chroma_4;
}

void __wrap_ff_h264dsp_init(H264DSPContext *c, int bit_depth, int chroma_format) {
    __real_ff_h264dsp_init(c, bit_depth, chroma_format);
    if (bit_depth != 8 || chroma_format != 1) return;
    c->weight_h264_pixels_tab[0] = weigh_16;
    c->weight_h264_pixels_tab[1] = weigh_8;
    c->h264_v_loop_filter_luma = level_luma_edge;
    c->h264_h_loop_filter_luma = upright_luma_edge;
    c->h264_v_loop_filter_chroma = level_chroma_edge;
    c->h264_h_loop_filter_chroma = upright_chroma_edge;
}
