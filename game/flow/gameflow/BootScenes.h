#pragma once
// The scenes from the program's start to the game's services: "Start", "LoadingScene", "MainScene".

#include "engine/core/Object.h"
#include "engine/core/Task.h"

namespace QV {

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
