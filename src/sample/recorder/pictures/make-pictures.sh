#!/usr/bin/env bash
# Takes a snapshot for each camera out of the sample clip: front, mirrored, at night, infrared. Needs ffmpeg.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")"
views=("null" "hflip" "eq=brightness=-0.3" "hue=s=0")
label="x=16:y=14:fontsize=32:fontcolor=white:box=1:boxcolor=black:boxborderw=6"
for camera in 1 2 3 4; do
  ffmpeg -v error -y -i ../../clips/road.h264 -frames:v 1 -q:v 9 -huffman optimal -fflags +bitexact -flags:v +bitexact \
    -vf "select=gte(n\,$((camera * 20))),delogo=x=6:y=4:w=74:h=44,${views[camera - 1]},drawtext=text='CAMERA $camera':$label" \
    "camera$camera.jpg"
done
