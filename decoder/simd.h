/*
 * What the SIMD routines of both codecs share. They work on eight pixels at once, widened to 16 bits, and may read
 * a few bytes past a block, which the module's one heap allows.
 */
#include <stddef.h>
#include <stdint.h>
#include <wasm_simd128.h>

#define INLINE static inline __attribute__((always_inline))

typedef int16_t Words __attribute__((vector_size(16), aligned(2), may_alias));
typedef int32_t Longs __attribute__((vector_size(16)));

INLINE Words all(int value) { return wasm_i16x8_splat(value); }
INLINE Words load(const uint8_t *pixels) { return wasm_u16x8_load8x8(pixels); }
INLINE Words clamp(Words value, Words low, Words high) { return wasm_i16x8_min(wasm_i16x8_max(value, low), high); }

/* Stores the first pixels of eight, clipped to 0..255. The count is even. */
INLINE void store(uint8_t *to, Words value, int count) {
    v128_t bytes = wasm_u8x16_narrow_i16x8(value, value);
    if (count >= 8) {
        wasm_v128_store64_lane(to, bytes, 0);
        return;
    }
    wasm_v128_store16_lane(to, bytes, 0);
    if (count > 2) wasm_v128_store16_lane(to + 2, bytes, 1);
    if (count > 4) wasm_v128_store16_lane(to + 4, bytes, 2);
}

/* Eight sums of 32 bits, or eight pairs of words on their way to such sums. */
typedef struct { Longs low, high; } Wide;

INLINE Wide pair(Words a, Words b) {
    return (Wide){ wasm_i16x8_shuffle(a, b, 0, 8, 1, 9, 2, 10, 3, 11), wasm_i16x8_shuffle(a, b, 4, 12, 5, 13, 6, 14, 7, 15) };
}

INLINE int32_t factors(int a, int b) { return (uint16_t)a | (uint32_t)b << 16; }

/* Adds each pair's two words, multiplied by the two factors. */
INLINE Wide add_products(Wide sum, Wide pairs, int32_t both) {
    v128_t by = wasm_i32x4_splat(both);
    return (Wide){ sum.low + wasm_i32x4_dot_i16x8(pairs.low, by), sum.high + wasm_i32x4_dot_i16x8(pairs.high, by) };
}

INLINE Wide begin_sum(int value) { return (Wide){ wasm_i32x4_splat(value), wasm_i32x4_splat(value) }; }
INLINE Words end_sum(Wide sum, int shift) { return wasm_i16x8_narrow_i32x4(sum.low >> shift, sum.high >> shift); }

/* Pairing rows four apart, three times over, turns rows into columns. */
INLINE void transpose(Words rows[8]) {
#pragma unroll
    for (int round = 0; round < 3; round++) {
        Wide pairs[4];
        for (int i = 0; i < 4; i++) pairs[i] = pair(rows[i], rows[i + 4]);
        for (int i = 0; i < 4; i++) rows[2 * i] = pairs[i].low, rows[2 * i + 1] = pairs[i].high;
    }
}
