#!/usr/bin/env bash
# Installs what is missing and builds: build.sh checked|fast tests|benchmarks|application|catalogue...
set -euo pipefail
cd "$(dirname "$0")"

packages=(g++ cmake ninja-build mold ccache clang-format qt6-base-dev libicu-dev rapidjson-dev libxml2-dev zlib1g-dev
  libcurl4-openssl-dev libssl-dev libsqlite3-dev libavahi-client-dev libopenal-dev libsndfile1-dev libmimalloc-dev
  libgtest-dev libbenchmark-dev fonts-dejavu-core fonts-liberation fonts-wqy-microhei fonts-noto-color-emoji
  chromium chromium-sandbox libnss3-tools)
if ! dpkg-query -W -f='${Status}\n' "${packages[@]}" 2>/dev/null | grep -c '^install ok installed' | grep -qx ${#packages[@]}; then
  as_root=$([ "$(id -u)" = 0 ] || echo sudo)
  $as_root apt-get update -qq >&2
  DEBIAN_FRONTEND=noninteractive $as_root apt-get install -y -qq --no-install-recommends "${packages[@]}" >&2
fi

case $1 in
  checked) options=(-DSANITIZE=ON) ;;
  fast) options=(-DCMAKE_BUILD_TYPE=Release) ;;
esac
# A build folder that was copied along with its checkout would go on building the sources of the one it came from.
[ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$1/CMakeCache.txt" 2>/dev/null)" -ef . ] || rm -rf "build/$1"
[ -f "build/$1/build.ninja" ] || cmake -G Ninja -S . -B "build/$1" "${options[@]}" >&2
cmake --build "build/$1" --target "${@:2}" >&2
