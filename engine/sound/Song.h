#pragma once
// Music as text, in files *.songs. Each line is an instrument, which is a sound of the *.sounds files, and what it
// plays:
//
//   Menu tempo=108 bars=8
//     Kick  "x... x... x... x.x."                                volume=0.9
//     Bass  "c2--- ..c2. .... c2..."
//     Pad   "c4+e4+g4--- ---- ---- ----"  bars=5-8 pan=-0.4
//
// A sign is a sixteenth: x strikes, a note plays, - holds it, . is silence, + joins notes to a chord. Blanks and | are
// for the eye. A line repeats until the song's end, or plays only in its `bars`. A song repeats without an audible
// break.

#include "engine/sound/Synth.h"

namespace engine {

struct Song {
  struct Note {
    float pitch;  // as a multiple of the instrument's own pitch, c4
    int step, length;
  };
  struct Line {
    Patch instrument;
    std::vector<Note> notes;
    int steps = 0;            // the line repeats after so many steps
    int first = 0, last = 0;  // the steps of the song between which it plays
    float volume = 1, pan = 0;
  };
  static constexpr int BAR = 16;

  std::vector<Line> lines;
  float tempo = 110, volume = 1, swing = 0;  // tempo in beats a minute; swing delays every other sixteenth
  int bars = 4;

  static std::optional<Song> named(std::string_view name);
  float stepSeconds() const { return 15 / tempo; }
  float seconds() const { return float(bars * BAR) * stepSeconds(); }
  Wave wave() const;
};

}  // namespace engine
