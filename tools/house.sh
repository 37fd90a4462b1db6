# Shared by ./run, ./test, ./bench and .ci/run: packages, build folder, compile cache.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

# install COMMAND: what tools/packages lists for `build` and for COMMAND, if any of it is missing.
install() {
  local missing=() package
  for package in $(sed -nE "s/^(build|$1): *//p" tools/packages); do
    [[ -e /var/lib/dpkg/info/$package.list ]] || compgen -G "/var/lib/dpkg/info/$package:*.list" >/dev/null || missing+=("$package")
  done
  ((${#missing[@]})) || return 0
  local sudo=
  ((EUID == 0)) || { sudo=sudo; echo "Asking for root's rights to install packages." >&2; }
  echo "Installing ${missing[*]} ..." >&2
  $sudo apt-get update -qq >&2
  DEBIAN_FRONTEND=noninteractive $sudo apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}

# build TARGET...: configures once, then compiles what changed. BUILD and SANITIZE choose another folder.
build() {
  export CCACHE_BASEDIR=$PWD CCACHE_NOHASHDIR=1 CCACHE_COMPILERCHECK=content CCACHE_PCH_EXTSUM=true
  export CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
  local folder=${BUILD:-build}
  if [[ ! -f $folder/build.ninja ]]; then
    echo "Configuring $folder ..." >&2
    cmake -S . -B "$folder" -G Ninja -DSANITIZE="${SANITIZE:-OFF}" >"$folder.log" 2>&1 ||
      { cat "$folder.log" >&2; rm -f "$folder/build.ninja"; exit 1; }
    rm -f "$folder.log"
  fi
  # Ninja's own progress line goes to a terminal; elsewhere its output matters only when it fails.
  if [[ -t 2 ]]; then ninja -C "$folder" -j "${JOBS:-$(nproc)}" "$@" >&2
  else
    local log; log=$(mktemp)
    ninja -C "$folder" -j "${JOBS:-$(nproc)}" "$@" >"$log" 2>&1 || { grep -vE '^\[[0-9]+/[0-9]+\]' "$log" >&2; rm "$log"; return 1; }
    rm "$log"
  fi
}
