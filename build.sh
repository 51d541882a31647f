#!/usr/bin/env bash
# Installs missing packages and builds: build.sh checked|fast tests|benchmarks|application|catalogue...
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")"

needed=(g++ cmake ninja-build qt6-base-dev libicu-dev rapidjson-dev libxml2-dev zlib1g-dev libcurl4-openssl-dev
  libssl-dev libsqlite3-dev libavahi-client-dev libopenal-dev libsndfile1-dev libmimalloc-dev)
# Without these, builds are slower, there are no tests, and films, documents, some pictures and some characters can't be
# shown.
useful=(mold ccache libgtest-dev libnghttp2-dev libbenchmark-dev dbus-daemon qt6-wayland qt6-image-formats-plugins
  poppler-utils chromium-headless-shell chromium-sandbox libnss3-tools fonts-dejavu-core fonts-liberation
  fonts-wqy-microhei fonts-noto-color-emoji)
mkdir -p build
wait_for_lock() {  # If the script runs several times at once, each run waits here for the others.
  exec 9>"build/$1.lock"
  flock -w 1 9 && return
  echo "Another build.sh $2. Waiting for it to finish." >&2
  flock 9
}
missing() {
  local installed
  installed=$(dpkg-query -W -f='${db:Status-Status} ${Package}\n' "$@" 2>/dev/null || true)
  for package; do grep -qx "installed $package" <<<"$installed" || echo "$package"; done
}
wait_for_lock packages "is checking for missing packages"
mapfile -t lacking < <(missing "${needed[@]}" "${useful[@]}")
if [ "${lacking[*]}" != "$(cat build/lacking 2>/dev/null)" ]; then  # don't try unavailable packages every time
  as_root=$([ "$(id -u)" = 0 ] || echo sudo)
  install() {  # 9>&- closes the lock file, otherwise a service that is started here would keep the lock
    $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends \
      -o DPkg::Lock::Timeout=600 "$@" >&2 9>&-
  }
  if [ ${#lacking[@]} -gt 0 ] && $as_root true; then
    $as_root apt-get update -qq >&2 || true  # a single unreachable package source may not matter
    # If one package is unavailable, apt-get installs none of them, so each is then tried alone.
    install "${lacking[@]}" || for package in "${lacking[@]}"; do install "$package" || true; done
    mapfile -t lacking < <(missing "${needed[@]}" "${useful[@]}")
  fi
  if [ -z "$(missing "${needed[@]}")" ]; then
    echo "${lacking[*]}" >build/lacking
  fi
fi
if [ ${#lacking[@]} -gt 0 ]; then
  printf '\nThese packages could not be installed. As root, type\n\n  apt-get install %s\n\n' "${lacking[*]}" >&2
  [ -z "$(missing "${needed[@]}")" ] || exit 1
fi

case $1 in
  checked) options=(-DSANITIZE=ON) ;;
  fast) options=(-DCMAKE_BUILD_TYPE=Release) ;;
esac
wait_for_lock "$1" "is building"
# Objects built with other flags, another compiler or ICU, or in another folder can't be used, so they are deleted.
origin="$PWD ${CXXFLAGS:-} $(dpkg-query -W g++ libicu-dev)"
[ "$origin" = "$(cat "build/$1/origin" 2>/dev/null)" ] || rm -rf "build/$1"
if ! [ "build/$1/origin" -nt build/lacking ]; then  # new packages may add targets, such as the tests
  CXX=c++ cmake -G Ninja -S . -B "build/$1" "${options[@]}" >&2
  echo "$origin" >"build/$1/origin"
fi
cmake --build "build/$1" --target "${@:2}" >&2
