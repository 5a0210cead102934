/*
 * Decoder module for one decode worker: a thin calling interface over FFmpeg's
 * libavcodec, compiled to WebAssembly by build.sh. All calls are synchronous and
 * single-threaded; the callbacks run inside the call that produced their data.
 * The addresses given to a callback are valid only until it returns.
 */
#include <stdint.h>
#include <stdlib.h>
#include <string.h>
#include <emscripten.h>
#include <libavcodec/avcodec.h>

#define EXPORT EMSCRIPTEN_KEEPALIVE

enum { MAX_SLOTS = 16, TYPE_H264 = 98, TYPE_H265 = 99, TYPE_ALAW = 23, AUDIO_ACTION = 4, SAMPLE_RATE = 8000 };
enum { OK = 0, ERR_STATE = -1, ERR_ARGUMENT = -2, ERR_MEMORY = -3, ERR_DATA = -4, END_OF_DATA = 7 };

typedef void (*VideoCallback)(const uint8_t *i420, int bytes, int slot, int width, int height);
typedef void (*AudioCallback)(const uint8_t *pcm, int bytes, int action);

typedef struct {
    AVCodecContext *ctx;
    int type;
    int draining;
} Slot;

static Slot slots[MAX_SLOTS];
static AVPacket *packet;
static AVFrame *frame;
static uint8_t *out;
static int out_size;
static VideoCallback on_video;
static AudioCallback on_audio;

static void close_slot(Slot *s) {
    avcodec_free_context(&s->ctx);
    memset(s, 0, sizeof *s);
}

/* The one output buffer; it only grows. The old block goes first, to keep the fixed heap whole. */
static uint8_t *reserve_out(int bytes) {
    if (bytes > out_size) {
        free(out);
        out = malloc(bytes);
        out_size = out ? bytes : 0;
    }
    return out;
}

/* Makes the slot's decoder fit the payload type; a change of type starts a new decoder. */
static int open_slot(Slot *s, int type) {
    const AVCodec *codec = avcodec_find_decoder(type == TYPE_H264 ? AV_CODEC_ID_H264 : AV_CODEC_ID_HEVC);
    if (s->ctx && s->type == type) return OK;
    close_slot(s);
    if (!(s->ctx = avcodec_alloc_context3(codec))) return ERR_MEMORY;
    s->type = type;
    s->ctx->thread_count = 1;
    if (avcodec_open2(s->ctx, codec, NULL) < 0) {
        close_slot(s);
        return ERR_DATA;
    }
    return OK;
}

/* Copies the bytes into a packet of FFmpeg's own, which adds the padding that its readers need. */
static int send_bytes(AVCodecContext *ctx, const uint8_t *data, int size) {
    int result;
    if (av_new_packet(packet, size) < 0) return ERR_MEMORY;
    memcpy(packet->data, data, size);
    result = avcodec_send_packet(ctx, packet);
    av_packet_unref(packet);
    return result < 0 ? ERR_DATA : OK;
}

/* The length of the first coded picture in Annex-B data: a picture starts at a slice that is marked as its
 * first (the top bit after the NAL header, in both codecs) or at the parameter sets and notes before it. */
static int picture_length(const uint8_t *data, int size, int type) {
    int seen = 0, cut = 0;
    for (int i = 0, header; i + 5 < size; i++) {
        if (data[i + 2] != 1 || data[i] || data[i + 1]) continue;
        header = data[i + 3];
        if (type == TYPE_H264 ? (header & 31) < 1 || (header & 31) > 5 : ((header >> 1) & 63) > 31) {
            if (seen && !cut) cut = i;
        } else if (data[i + (type == TYPE_H264 ? 4 : 5)] & 128) {
            if (seen) return cut ? cut : i;
            seen = 1;
        } else {
            cut = 0;
        }
        i += 3;
    }
    return size;
}

static uint8_t *copy_plane(uint8_t *to, const uint8_t *from, int stride, int width, int height) {
    for (; height > 0; height--, from += stride, to += width) memcpy(to, from, width);
    return to;
}

/* Hands out the decoded frame as packed planar 4:2:0 with even sides. */
static void emit_picture(int slot) {
    int w = frame->width & ~1, h = frame->height & ~1, bytes = w * h * 3 / 2;
    uint8_t *p;
    if (frame->format != AV_PIX_FMT_YUV420P && frame->format != AV_PIX_FMT_YUVJ420P) {
        av_log(NULL, AV_LOG_FATAL, "Slot %d: pixel format %d is not 8-bit 4:2:0\n", slot, frame->format);
        return;
    }
    if (!(p = reserve_out(bytes))) return;
    p = copy_plane(p, frame->data[0], frame->linesize[0], w, h);
    p = copy_plane(p, frame->data[1], frame->linesize[1], w / 2, h / 2);
    copy_plane(p, frame->data[2], frame->linesize[2], w / 2, h / 2);
    if (on_video) on_video(out, bytes, slot, w, h);
}

EXPORT int uninitDecoder(void) {
    for (int i = 0; i < MAX_SLOTS; i++) close_slot(&slots[i]);
    av_packet_free(&packet);
    av_frame_free(&frame);
    free(out);
    out = NULL;
    out_size = 0;
    on_video = NULL;
    on_audio = NULL;
    return OK;
}

/* size_hint: bytes to reserve at once for the output picture. log_level: 0 silent, 1 fatal, 2 errors, 3 all. */
EXPORT int initDecoder(int size_hint, int log_level) {
    static const int levels[] = { AV_LOG_QUIET, AV_LOG_FATAL, AV_LOG_ERROR, AV_LOG_VERBOSE };
    uninitDecoder();
    av_log_set_level(levels[log_level < 0 ? 0 : log_level > 3 ? 3 : log_level]);
    packet = av_packet_alloc();
    frame = av_frame_alloc();
    if (!packet || !frame) return ERR_MEMORY;
    if (size_hint > 0) reserve_out(size_hint);
    return OK;
}

/* Fills duration, pixel format, width, height, sample format, channels, sample rate.
 * A live stream's size is not known yet (0); each picture brings its own. */
EXPORT int openDecoder(int mode, int32_t *params, int count, VideoCallback video, AudioCallback sound) {
    const int32_t values[7] = { 0, AV_PIX_FMT_YUV420P, 0, 0, AV_SAMPLE_FMT_S16, 1, SAMPLE_RATE };
    if (!packet || !frame) return ERR_STATE;
    if (mode != 1 || !params || count < 7 || !video || !sound) return ERR_ARGUMENT;
    memcpy(params, values, sizeof values);
    on_video = video;
    on_audio = sound;
    return OK;
}

EXPORT int sendData(const uint8_t *data, int size, int type, int slot) {
    Slot *s;
    int result, failed = OK;
    if (!packet || !on_video) return ERR_STATE;
    if (!data || size <= 0 || slot < 0 || slot >= MAX_SLOTS || (type != TYPE_H264 && type != TYPE_H265)) return ERR_ARGUMENT;
    s = &slots[slot];
    if ((result = open_slot(s, type)) < 0) return result;
    if (s->draining) {
        avcodec_flush_buffers(s->ctx);
        s->draining = 0;
    }
    for (int length; size > 0; data += length, size -= length) {
        length = picture_length(data, size, type);
        if ((result = send_bytes(s->ctx, data, length)) < 0) failed = result;
        while (avcodec_receive_frame(s->ctx, frame) == 0) emit_picture(slot);
    }
    return failed;
}

static int16_t alaw_sample(uint8_t code) {
    int bits = code ^ 0x55, exponent = (bits >> 4) & 7, value = ((bits & 15) << 4) + 8;
    if (exponent) value = (value + 256) << (exponent - 1);
    return bits & 128 ? value : -value;
}

EXPORT int decoderAudio(const uint8_t *data, int size, int type) {
    int16_t *pcm;
    if (!on_audio) return ERR_STATE;
    if (!data || size <= 0 || type != TYPE_ALAW) return ERR_ARGUMENT;
    if (!(pcm = (int16_t *)reserve_out(size * 2))) return ERR_MEMORY;
    for (int i = 0; i < size; i++) pcm[i] = alaw_sample(data[i]);
    on_audio((uint8_t *)pcm, size * 2, AUDIO_ACTION);
    return OK;
}

/* Hands out one picture that a decoder still holds back for reordering; 7 when none is left.
 * A slot drained this way starts again at its next key frame. */
EXPORT int decodeOnePacket(void) {
    for (int i = 0; packet && i < MAX_SLOTS; i++) {
        Slot *s = &slots[i];
        if (!s->ctx || s->draining == 2) continue;
        if (!s->draining) avcodec_send_packet(s->ctx, NULL);
        s->draining = 1;
        if (avcodec_receive_frame(s->ctx, frame) == 0) {
            emit_picture(i);
            return OK;
        }
        s->draining = 2;
    }
    return END_OF_DATA;
}
