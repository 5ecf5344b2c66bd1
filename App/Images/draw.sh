#!/bin/sh
# Draws the pictures again after a change in sources/ (needs rsvg-convert, package librsvg2-bin).
cd "$(dirname "$0")/sources" || exit 1
for file in *.svg Forum/*.svg; do
  case $file in appIcon* | favicon* | notification.svg) continue ;; esac
  for scale in 1 2 3; do
    suffix=$([ $scale = 1 ] || echo "@${scale}x")
    rsvg-convert -z $scale -o "../${file%.svg}$suffix.png" "$file"
  done
done
rsvg-convert -o ../app/icon.png appIcon.svg
rsvg-convert -w 432 -o ../app/foreground.png appIconForeground.svg
rsvg-convert -w 48 -o ../app/favicon.png favicon.svg
rsvg-convert -w 96 -o ../app/notification.png notification.svg
rsvg-convert -z 3 -o ../app/logo.png tiroLogo.svg
