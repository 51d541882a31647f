#!/usr/bin/env bash
# Installs what is missing and builds: build.sh checked|fast tests|benchmarks|application|catalogue...
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")"

needed=(g++ cmake ninja-build qt6-base-dev libicu-dev rapidjson-dev libxml2-dev zlib1g-dev libcurl4-openssl-dev
  libssl-dev libsqlite3-dev libavahi-client-dev libopenal-dev libsndfile1-dev libmimalloc-dev)
# Without these it builds more slowly, has no tests, plays no films, or shows some texts as boxes.
useful=(mold ccache clang-format libgtest-dev libbenchmark-dev qt6-wayland chromium-headless-shell chromium-sandbox
  libnss3-tools fonts-dejavu-core fonts-liberation fonts-wqy-microhei fonts-noto-color-emoji)
missing() {
  local installed
  installed=$(dpkg-query -W -f='${db:Status-Status} ${Package}\n' "$@" 2>/dev/null || true)
  for package; do grep -qx "installed $package" <<<"$installed" || echo "$package"; done
}
mapfile -t wanted < <(missing "${needed[@]}" "${useful[@]}")
if [ ${#wanted[@]} -gt 0 ]; then
  as_root=$([ "$(id -u)" = 0 ] || echo sudo)
  $as_root apt-get update -qq >&2 || true  # one source that has gone needn't matter
  if ! DEBIAN_FRONTEND=noninteractive $as_root apt-get install -y -qq --no-install-recommends "${wanted[@]}" >&2; then
    printf '\nPackages are missing, and could not be installed. As root, type\n\n  apt-get install %s\n\n' "${wanted[*]}" >&2
    [ -z "$(missing "${needed[@]}")" ] || exit 1
  fi
fi

case $1 in
  checked) options=(-DSANITIZE=ON) ;;
  fast) options=(-DCMAKE_BUILD_TYPE=Release) ;;
esac
# A build folder that was copied along with its checkout would go on building the sources of the one it came from.
[ "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$1/CMakeCache.txt" 2>/dev/null)" -ef . ] || rm -rf "build/$1"
[ -f "build/$1/build.ninja" ] || CXX=c++ cmake -G Ninja -S . -B "build/$1" "${options[@]}" >&2
cmake --build "build/$1" --target "${@:2}" >&2
