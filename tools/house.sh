# Shared by ./run, ./test, ./bench and the scripts of tools/: packages, build folder, compile cache. Whoever starts them
# may set DEBUG=ON, SANITIZE=ON, CXX=COMPILER, BUILD=FOLDER, and JOBS=N: so many compile, or test, at once.
set -euo pipefail
# Ctrl+C ends a script, and whatever waits for it, even if the command that runs just then passes it over, as apt-get does
# while it unpacks, or only fails, as ninja does.
trap 'trap - INT; kill -INT $$' INT
cd "$(dirname "${BASH_SOURCE[0]}")/.."
if [[ -z ${BUILD:-} ]]; then
  BUILD=build
  [[ ${DEBUG:-} != ON ]] || BUILD=build-debug        # without optimisation
  [[ ${SANITIZE:-} != ON ]] || BUILD=build-sanitize  # with address and undefined-behaviour sanitizers
fi

# install COMMAND: installs the packages that tools/packages lists for `build` and for COMMAND, if any is missing. Where it
# says "clang-16|clang>=1:16", either will do; if both are missing, the first that this system offers is installed.
install() {
  local missing=() wanted
  for wanted in $(sed -nE "s/^(build|$1): *//p" tools/packages); do
    is_installed ${wanted//|/ } || missing+=("$(sed -E 's/>=([^|]+)/ (>= \1)/g; s/\|/ | /g' <<<"$wanted")")
  done
  ((${#missing[@]})) || return 0
  local sudo= all; all=$(printf ', %s' "${missing[@]}"); all=${all:2}
  if ((EUID != 0)); then
    if command -v sudo >/dev/null; then
      echo "Asking for root's rights to install packages." >&2
      # `sudo -v` would want a password of those, too, who need none, and `sudo true` refuses whoever may only run apt-get.
      ! sudo apt-get --version >/dev/null || sudo=sudo
    fi
    [[ $sudo ]] || { echo "An administrator has to install these first: apt-get satisfy --no-install-recommends '$all'" >&2; exit 1; }
  fi
  echo "Installing $all ..." >&2
  local wait=(-o DPkg::Lock::Timeout=600)  # for another command that installs
  # Only with a pipe behind it does sudo let this shell hear of Ctrl+C.
  $sudo apt-get "${wait[@]}" update | tee -i >&2
  DEBIAN_FRONTEND=noninteractive $sudo apt-get "${wait[@]}" satisfy -y --no-install-recommends "$all" | tee -i >&2
}

# is_installed PACKAGE[>=VERSION]...: whether any of them is. A package that was removed leaves its list of files behind,
# but not their sums.
is_installed() {
  local package name
  for package; do
    name=${package%%>=*}
    [[ -e /var/lib/dpkg/info/$name.md5sums ]] || compgen -G "/var/lib/dpkg/info/$name:*.md5sums" >/dev/null || continue
    [[ $package == "$name" ]] || dpkg --compare-versions "$(dpkg-query -Wf '${Version}' "$name")" ge "${package#*>=}" || continue
    return 0
  done
  return 1
}

# now_and_then TEXT: each half a minute, prints TEXT and the latest of the lines that it reads.
now_and_then() {
  local line latest=... next=$((SECONDS + 30)) code
  while true; do
    code=0
    read -r -t "$((next > SECONDS ? next - SECONDS : 1))" line || code=$?
    ((code == 0 || code > 128)) || return 0  # 1: there are no more lines
    ((code)) || latest=$line
    ((SECONDS >= next)) || continue
    echo "$1 $latest" >&2
    next=$((SECONDS + 30))
  done
}

# The compiler that all is built with, unless CXX names another one: clang, as for phones.
usual_compiler() { command -v clang++-16 || command -v clang++; }

# configure FOLDER OPTION...: runs CMake for a new build folder, and once more if the project has moved since, or the
# folder was made for another compiler. A folder whose name ends with -gcc or -arm64 gets that compiler
# (tools/same-everywhere).
configure() {
  local folder=$1 compiler=${CXX:-}; shift
  case $(basename "$folder") in
    *-gcc)
      install gcc
      compiler=g++
      set -- "$@" -DCMAKE_BUILD_TYPE=Debug -DCMAKE_CXX_FLAGS_DEBUG=-O0 ;;
    *-arm64) compiler=aarch64-linux-gnu-g++ ;;
  esac
  : "${compiler:=$(usual_compiler || echo clang++)}"
  command -v "$compiler" >/dev/null || { echo "There is no compiler '$compiler' here." >&2; exit 1; }
  compiler=$(command -v "$compiler")  # the whole path, as CMakeCache.txt has it
  known() { sed -n "s/^$1:[A-Z]*=//p" "$folder/CMakeCache.txt" 2>/dev/null || true; }
  [[ -f $folder/build.ninja && $(known CMAKE_HOME_DIRECTORY) -ef . && $(known CMAKE_CXX_COMPILER) == "$compiler" ]] && return
  echo "Configuring $folder ..." >&2
  mkdir -p "$folder"
  cmake --fresh -S . -B "$folder" -G Ninja -DCMAKE_CXX_COMPILER="$compiler" "$@" >"$folder/configure.log" 2>&1 ||
    { cat "$folder/configure.log" >&2; rm -f "$folder/build.ninja"; exit 1; }
}

# build TARGET...: configures, then compiles what changed.
build() {
  export CCACHE_BASEDIR=$PWD CCACHE_NOHASHDIR=1 CCACHE_COMPILERCHECK=content CCACHE_PCH_EXTSUM=true
  export CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime,locale
  local folder=$BUILD type= turn
  [[ ${DEBUG:-} != ON ]] || type=Debug
  [[ ${SANITIZE:-} != ON ]] || install sanitizers
  mkdir -p "$folder"
  # As after `sudo ./run`. Programs don't count: the linker replaces those of others in a shared folder, too. Each file is
  # looked at twice, as one that another command links just now is gone for a moment. Where CMake configures beside this,
  # folders vanish, too, of which `find` complains.
  local foreign
  foreign=$(find "$folder" -maxdepth 1 ! -writable ! \( -type f -executable \) -exec test -e {} -a ! -w {} \; -print -quit 2>/dev/null) || true
  if [[ $foreign ]]; then
    echo "$foreign belongs to $(stat -c %U "$foreign"), so the whole folder has to go first: sudo rm -r '$(realpath "$folder")'" >&2
    exit 1
  fi
  local cache; cache=$(ccache -k cache_dir 2>/dev/null) || true
  # Where HOME can't be written, the compile cache lies in the build folder.
  { mkdir -p "$cache" && [[ -w $cache ]]; } 2>/dev/null || { CCACHE_DIR=$(realpath "$folder")/ccache; export CCACHE_DIR; }
  exec {turn}>"$folder/turn"  # one command builds at a time
  flock -n "$turn" || { echo "Another command builds in $folder; this one waits for it." >&2; flock "$turn"; }
  configure "$folder" -DSANITIZE="${SANITIZE:-OFF}" -DCMAKE_BUILD_TYPE="$type"
  # Ninja's own progress line goes to a terminal; elsewhere the rest of its output matters only when it fails.
  # The linker's command is left out: it names all libraries, and what the linker complains of would be lost behind it.
  if [[ -t 2 ]]; then ninja -C "$folder" -j "${JOBS:-$(nproc)}" "$@" >&2
  else
    local log; log=$(mktemp)
    ninja -C "$folder" -j "${JOBS:-$(nproc)}" "$@" 2>&1 | tee "$log" |
      sed -unE 's/^\[([0-9]+)\/([0-9]+)\].*/\1 of \2/p' | now_and_then "Compiling:" || { grep -vE '^(\[[0-9]+/[0-9]+\]|: && )' "$log" >&2; rm "$log"; return 1; }
    rm "$log"
  fi
  exec {turn}>&-  # or the program that starts next would keep the lock
}

# needs_git COMMAND: refuses a folder that was unpacked instead of cloned.
needs_git() {
  [[ -e .git ]] || { echo "$1: asks git which files there are; clone the project instead of unpacking it" >&2; exit 2; }
}
