#!/usr/bin/env bash
# Builds the decoder module from Debian's FFmpeg source and the C files here.
#   bash build.sh [OUT_DIR]      default: dist beside this script; the work files go to $WORK, default: build beside it
# Needs root only to install emscripten when it is missing.
set -euo pipefail
here=$(cd "$(dirname "${BASH_SOURCE[0]}")" && pwd)
out=$(realpath -m "${1:-$here/dist}")
work=$(realpath -m "${WORK:-$here/build}")

command -v emcc >/dev/null || { apt-get update && DEBIAN_FRONTEND=noninteractive apt-get install -y emscripten; }
# Debian's emscripten finds its JavaScript parts only with this, when Node is not Debian's own.
export NODE_PATH=/usr/share/nodejs

mkdir -p "$work/lists/partial" "$work/parts" "$out"
cd "$work"

if ! ls ffmpeg_*.orig.tar.xz >/dev/null 2>&1; then
  # Debian's source packages, from the machine's own mirror and without a change to its source lists.
  sed 's/^Types:.*/Types: deb-src/' /etc/apt/sources.list.d/debian.sources > parts/debian.sources
  apt="-o Dir::Etc::sourcelist=/dev/null -o Dir::Etc::sourceparts=$work/parts -o Dir::State::Lists=$work/lists -o APT::Sandbox::User=root"
  apt-get $apt update
  apt-get $apt source --download-only ffmpeg
fi
if [ ! -d ffmpeg ]; then
  rm -rf ffmpeg.new && mkdir ffmpeg.new && tar xJf ffmpeg_*.orig.tar.xz -C ffmpeg.new --strip-components=1
  mv ffmpeg.new ffmpeg
fi

build=$work/objects
mkdir -p "$build" && cd "$build"
if [ ! -f ffbuild/config.mak ]; then
  # No --enable-gpl, --enable-version3 or --enable-nonfree: the result is LGPL 2.1 or later.
  emconfigure ../ffmpeg/configure \
    --cc=emcc --cxx=em++ --ar=emar --ranlib=emranlib --nm=emnm \
    --enable-cross-compile --target-os=none --arch=x86_32 --disable-asm --disable-x86asm --disable-inline-asm \
    --disable-all --disable-everything --disable-autodetect --disable-runtime-cpudetect \
    --disable-pthreads --disable-w32threads --disable-os2threads --disable-network --disable-iconv \
    --disable-programs --disable-doc --disable-debug --disable-stripping \
    --enable-static --disable-shared --enable-avcodec --enable-decoder=h264,hevc --extra-cflags=-O3
fi
emmake make -j"${JOBS:-$(nproc)}" libavcodec/libavcodec.a libavutil/libavutil.a

# ABORTING_MALLOC=0: a full heap costs pictures; otherwise it would end the whole worker.
emcc -O3 -msimd128 -I. -I../ffmpeg "$here"/{decoder,h264_simd,h265_simd}.c libavcodec/libavcodec.a libavutil/libavutil.a \
  -Wl,--wrap=ff_{h264qpel,h264chroma,h264dsp,hevc_dsp}_init -o libffmpeg.mjs \
  -sINITIAL_MEMORY=67108864 -sALLOW_MEMORY_GROWTH=0 -sABORTING_MALLOC=0 -sTOTAL_STACK=1048576 -sALLOW_TABLE_GROWTH=1 \
  -sFILESYSTEM=0 -sENVIRONMENT=worker -sMODULARIZE=1 -sEXPORT_ES6=1 -sEXPORT_NAME=createDecoderModule \
  -sEXPORTED_FUNCTIONS=_malloc,_free -sEXPORTED_RUNTIME_METHODS=addFunction

install -m 644 libffmpeg.mjs libffmpeg.wasm ../ffmpeg/COPYING.LGPLv2.1 "$out/"
(cd "$work" && sha256sum ffmpeg_*.orig.tar.xz) > "$out/SOURCE.txt"
ls -l "$out"
