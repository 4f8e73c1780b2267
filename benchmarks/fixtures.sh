#!/usr/bin/env bash
# Writes the inputs of the benchmarks into a folder, those that aren't there yet.
set -euo pipefail
mkdir -p "$1"
cd "$1"

# layer NAME SIZE FILTERS: five seconds of moving graphics; all but the first have a soft ellipse as alpha.
layer() {
    [ -f "$1.mov" ] && return
    local filters="[0]$3,format=argb"
    [ "$1" = L1 ] || filters="[1]format=gray,geq='clip(255*12*(0.95-hypot(2*X/W-1,2*Y/H-1)),0,255)',loop=-1:1[a];$filters[p];[p][a]alphamerge,format=argb"
    ffmpeg -v error -y -f lavfi -i "testsrc2=size=$2:rate=30000/1001" -f lavfi -i "color=size=$2:duration=0.01" \
           -filter_complex "$filters" -frames:v 150 -c:v qtrle -g 24 ".$1.mov"
    mv ".$1.mov" "$1.mov"
}

# As Debian has it, ImageMagick refuses large documents.
mkdir -p magick
cat >magick/policy.xml <<'POLICY'
<policymap>
  <policy domain="resource" name="memory" value="12GiB"/>
  <policy domain="resource" name="map" value="12GiB"/>
  <policy domain="resource" name="width" value="32KP"/>
  <policy domain="resource" name="height" value="32KP"/>
</policymap>
POLICY

# clip NAME SIZE: five seconds as a camera delivers them.
clip() {
    [ -f "$1.mov" ] && return
    ffmpeg -v error -y -f lavfi -i "testsrc2=size=$2:rate=30000/1001" -frames:v 150 -pix_fmt yuv420p -c:v libx264 -preset veryfast -crf 18 ".$1.mov"
    mv ".$1.mov" "$1.mov"
}

clip 4K 3840x2160
clip HD 1920x1080
layer L1 1920x1080 null &
layer L2 1280x720 hue=h=120 &
layer L3 1920x1080 hflip,hue=h=240 &
wait
