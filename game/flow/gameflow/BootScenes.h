#pragma once
// The way from the program's start to the scene with the game's services: "Start", "LoadingScene", "MainScene".

#include "engine/core/Object.h"
#include "engine/core/Task.h"

namespace QV {

// The content that a store delivers beside the program. A device that keeps it elsewhere replaces these.
struct ExpansionFiles {
  std::function<bool()> isMounted = [] { return true; };    // their place can be read; else nothing goes on
  std::function<bool()> isInstalled = [] { return true; };  // all of them are there
  std::function<void()> restart = [] {};                    // the program, to fetch them
  static ExpansionFiles& get();
};

class Loader : public engine::Component {
 public:
  void onStarted() override { (void)checkFiles(); }

 private:
  engine::Task<> checkFiles();
};

class InitRoutines : public engine::Component {
 public:
  void onStarted() override { (void)loadMain(); }

 private:
  engine::Task<> loadMain();
};

}  // namespace QV
