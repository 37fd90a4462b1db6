#pragma once
// Plays the program without a person: touches, keys, time and pictures. Two repeatable runs of one script are the same
// to the last frame, unless a server's clock, or what it sends by itself, takes part: both go by real time. So weeks of
// play differ, and a recording may differ on a later day. A test calls the functions; a text says the same, one command
// a line:
//
//   size 540x1170
//   until MainScreen 10        wait until an object is active, for at most ten seconds (5, if nothing is said)
//   gone Loading               wait until an object isn't active any more
//   tap Play                   in the middle of an active object, named by a path, or at a point such as 270,100; the
//                              log warns if something else lies over it
//   drag 100,500 400,500 0.3   from one point to the other in 0.3 seconds
//   key Back
//   type "Ada"
//   wait 1.5
//   picture shop.png           in the folder from which the program was called
//   seed 7                     for all chance outside a match
//   date 1767225600            the calendar, in seconds since 1970
//   wheel 100,500 0,-80        a mouse's wheel, turned over a point
//   touch 0 Began 10,20        for recordings: like `wheel`, the commands touch, press and text let no time pass
//   press Back
//   text "Ada"
//   step 0.0166                one frame of this length
//
// Points count in pixels from the window's lower left corner. A window of the game takes no tap while it is still
// opening: after `until` comes `wait 0.5`.

#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Engine.h"
#include "engine/core/Input.h"

namespace engine {

class ScriptedRun {
 public:
  explicit ScriptedRun(Engine& engine, double frame = 1 / 60.0) : m_Engine(engine), m_Frame(frame) {}

  void wait(double seconds);
  bool until(std::string_view path, double seconds = 5);
  bool gone(std::string_view path, double seconds = 5);
  void tap(Vector2 point);
  bool tap(std::string_view path);
  void drag(Vector2 from, Vector2 to, double seconds);
  void key(Key key);
  void type(std::string_view text);
  void picture(const std::string& file);

  // Runs all commands, also after one that failed. Returns how many failed; the log names them by file and line.
  int run(std::string_view text, const std::string& file = "script");

  // Whether what happens in a frame may not depend on how fast this machine is. A program sets this for scripts, and
  // while it records one, if its server answers at once.
  static inline bool isRepeatable = false;

 private:
  Object* find(std::string_view path) const;
  std::optional<Vector2> pointOf(std::string_view path) const;
  void runCommand(const struct TreeNode& command);
  Engine& m_Engine;
  double m_Frame;
};

}  // namespace engine
