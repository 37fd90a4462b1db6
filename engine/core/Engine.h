#pragma once
// The frame loop. There is one engine at a time; a program or a test makes it, then steps it:
//
//   Engine engine;
//   engine.step(1 / 60.0);
//
// A frame in its order: time, Stage::Input, Stage::Touch (this frame's touches are there), posted calls, Stage::Match,
// starts and frame steps of the components, tweens, waits of routines and tasks, ticked services, late steps,
// Stage::Layout, Stage::Draw, Stage::Show, waits for the end of the frame, and the freeing of what was destroyed.

#include "engine/core/Container.h"
#include "engine/core/Scene.h"
#include "engine/core/Task.h"
#include "engine/core/Time.h"
#include "engine/core/Tween.h"

namespace engine {

enum class Stage { Input, Touch, Match, Layout, Draw, Show };

class Engine {
 public:
  Engine();
  ~Engine();
  Engine(const Engine&) = delete;
  static Engine& current();

  void step(double seconds);
  Event<>& at(Stage stage) { return m_Stages[size_t(stage)]; }

  // From any thread: runs the call on the main thread, early in the next frame, first in first out.
  static void post(std::function<void()> call);
  // Blocks until a call is posted, for at most this many real seconds. Tests, which run frames faster than real time,
  // call this to give servers time to answer.
  static void waitForPosted(double seconds);

  void pauseApp(bool paused);  // calls onAppPaused() of all components, if this is a change
  bool isPaused() const { return m_IsPaused; }
  void focusApp(bool focused);
  void quit();  // tells the components; the program's loop ends after this frame
  bool isQuitting() const { return m_IsQuitting; }
  bool isAwaited = false;  // other players wait for this one: minimizing the window doesn't pause the game
  // Whether requests to the server are still open. After quit(), the program waits up to a second for them.
  std::function<bool()> isBusy = [] { return false; };
  // Draws one frame out of this many. 0: draws only when a picture of the screen is saved, which makes scripts many
  // times as fast.
  int drawEach = 1;

  Scenes scenes;
  Tweens tweens;
  Waiter::Queue frameWaits, endOfFrameWaits;

 private:
  friend class Component;
  friend class Container;
  friend class Object;
  void enlist(Component& component);
  void runPosted();
  void runStarts();
  void runWaits(Waiter::Queue& queue);
  void freeDestroyed();
  void callAll(std::vector<Component*>& list, const char* name, void (Component::*hook)());
  template <class Call> void tellAll(Call call);

  Event<> m_Stages[6];
  std::vector<Ref<Component>> m_Starts;
  std::vector<Component*> m_Frame, m_LateFrame;  // in the order of their first activation
  std::vector<Container*> m_Containers;
  std::vector<std::unique_ptr<Object>> m_DestroyedObjects;
  std::vector<std::unique_ptr<Component>> m_DestroyedComponents;
  bool m_IsPaused = false, m_IsQuitting = false;
};

}  // namespace engine
