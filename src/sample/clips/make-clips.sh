#!/usr/bin/env bash
# Draws the sample clips, a drive along a road that loops after 4 seconds, and writes down the length of every packet
# with the checksum of the picture in it. Needs ffmpeg and jq.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")"
drawing=$(mktemp --suffix=.y4m)
trap 'rm "$drawing"' EXIT

# 0: rows below the horizon. 1: distance from the middle of the road, in half road widths. 2: the stripes that pass by.
place='st(0,max(Y-130,1));st(1,abs(X-320-30*sin(T*PI/2)*(1-ld(0)/230))/(10+1.25*ld(0)));st(2,lt(mod(1400/ld(0)+12*T,6),3))'
grass='gt(ld(1),1)'
paint='gt(ld(1),0.93)+lt(ld(1),0.03)*ld(2)'
graph="color=gray:s=640x360:r=25:d=4,format=yuv444p,geq=
  lum='$place;if(lt(Y,130),150+Y/2,if($grass,115-10*ld(2),if($paint,220,70+ld(0)/12)))':
  cb='$place;if(lt(Y,130),150,if($grass,95,128))':
  cr='$place;if(lt(Y,130),115,if($grass,112,128))'[road];
color=0xc03020:s=72x48:r=25:d=4,drawbox=10:6:52:16:0x303840:fill,drawbox=4:28:12:6:yellow:fill,drawbox=56:28:12:6:yellow:fill[car];
[road][car]overlay=x='350+60*sin(t*PI/2)':y='190+25*cos(t*PI)',
drawtext=text='%{eif\:n\:d\:3}':x=16:y=14:fontsize=32:fontcolor=white:box=1:boxcolor=black:boxborderw=6,format=yuv420p"
ffmpeg -v error -y -f lavfi -i "${graph//$'\n'/}" "$drawing"

# The filter takes out the encoder's own notes.
ffmpeg -v error -y -i "$drawing" -c:v libx264 -profile:v high -crf 26 -x264-params bframes=0:keyint=25:scenecut=0:slices=1 \
  -bsf:v filter_units=remove_types=6 road.h264
ffmpeg -v error -y -i "$drawing" -c:v libx265 -crf 28 -x265-params bframes=0:keyint=100:scenecut=0:open-gop=0:repeat-headers=1:log-level=none \
  -bsf:v filter_units=remove_types=39-40 road.h265

# What the sample platform's downloads end in.
for format in mp4 avi; do ffmpeg -v error -y -r 25 -i road.h264 -c copy -fflags +bitexact "road.$format"; done
for format in mp3 wav; do ffmpeg -v error -y -f lavfi -i sine=200:r=8000:d=2 -fflags +bitexact "hum.$format"; done

records() {
  paste -d' ' \
    <(ffprobe -v error -show_entries packet=size,flags -of compact=p=0:nk=1 "$1" | tr '|' ' ') \
    <(ffmpeg -v error -i "$1" -fps_mode passthrough -f framemd5 - | grep -v '^#' | awk '{print $NF}') |
    jq -Rn '[inputs | split(" ") | {bytes: .[0] | tonumber, key: .[1] | startswith("K"), md5: .[2]}]'
}
jq -nc --argjson h264 "$(records road.h264)" --argjson h265 "$(records road.h265)" \
  '{"road.h264": $h264, "road.h265": $h265}' > pictures.json
npx biome format --write pictures.json
