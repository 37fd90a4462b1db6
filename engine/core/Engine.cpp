#include "engine/core/Engine.h"

#include <chrono>
#include <condition_variable>
#include <ctime>
#include <mutex>
#ifdef __GLIBC__
#include <malloc.h>
#endif

#include "engine/core/ClassName.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Input.h"
#include "engine/core/Log.h"

// Only sanitizers call this. What waiting tasks and the graphics driver still hold when the program ends is no leak.
extern "C" const char* __asan_default_options() { return "detect_leaks=0"; }

namespace engine {
namespace {
Engine* s_Current = nullptr;
std::mutex s_PostedMutex;
std::condition_variable s_HasPosted;
std::vector<std::function<void()>> s_Posted;
constexpr float LONGEST_STEP = 1 / 3.0f;  // seconds of game time: after a stall the game doesn't leap ahead
}  // namespace

Engine& Engine::current() {
  assert(s_Current && "make an Engine first");
  return *s_Current;
}

Engine::Engine() {
  assert(!s_Current && "one engine at a time");
  s_Current = this;
#ifdef __GLIBC__
  // Large buffers, such as those in which pictures are painted, go back to the system at once. By default, this C
  // library soon puts them into the heap, which grows around them and stays 20 MB larger.
  mallopt(M_MMAP_THRESHOLD, 256 << 10);
  mallopt(M_TRIM_THRESHOLD, 2 << 20);  // else the end of the heap is given back and taken again all the time
#endif
  Time::s_Delta = Time::s_UnscaledDelta = 0;
  Time::s_Scale = 1;
  Time::s_Now = Time::s_UnscaledNow = 0;
  Time::s_Frame = 0;
  Time::s_Date = double(std::time(nullptr));
  Input::reset();
}

Engine::~Engine() {
  scenes.unloadAll();
  for (auto* queue : {&frameWaits, &endOfFrameWaits})
    for (size_t i = 0; i < queue->size(); i++)
      if ((*queue)[i]) (*queue)[i]->stop();
  freeDestroyed();
  std::lock_guard lock(s_PostedMutex);
  s_Posted.clear();
  s_Current = nullptr;
}

void Engine::post(std::function<void()> call) {
  std::lock_guard lock(s_PostedMutex);
  s_Posted.push_back(std::move(call));
  s_HasPosted.notify_one();
}

void Engine::waitForPosted(double seconds) {
  std::unique_lock lock(s_PostedMutex);
  s_HasPosted.wait_for(lock, std::chrono::duration<double>(seconds), [] { return !s_Posted.empty(); });
}

void Engine::step(double seconds) {
  Time::s_Frame++;
  Time::s_UnscaledDelta = float(seconds);
  Time::s_UnscaledNow += seconds;
  Time::s_Date += seconds;
  Time::s_Delta = std::min(float(seconds), LONGEST_STEP) * Time::s_Scale;
  Time::s_Now += Time::s_Delta;

  at(Stage::Input)();
  Input::beginFrame(seconds);
  at(Stage::Touch)();
  runPosted();
  at(Stage::Match)();
  runStarts();
  callAll(m_Frame, "onFrame", &Component::onFrame);
  tweens.step();
  runWaits(frameWaits);
  for (size_t i = 0; i < m_Containers.size(); i++) m_Containers[i]->tick();
  runStarts();  // onStarted of a new component runs before it is first drawn
  callAll(m_LateFrame, "onLateFrame", &Component::onLateFrame);
  at(Stage::Layout)();
  if (drawEach > 0 && Time::s_Frame % drawEach == 0) {
    at(Stage::Draw)();
    at(Stage::Show)();
  }
  runWaits(endOfFrameWaits);
  freeDestroyed();
}

void Engine::runPosted() {
  std::vector<std::function<void()>> calls;
  {
    std::lock_guard lock(s_PostedMutex);
    calls.swap(s_Posted);
  }
  for (auto& call : calls) try {
      call();
    } catch (...) {
      logCaught("a posted call");
    }
}

void Engine::runStarts() {
  for (size_t i = 0; i < m_Starts.size(); i++) {
    Component* component = m_Starts[i].get();
    if (!component || !component->m_Active || std::exchange(component->m_Started, true)) continue;
    component->call("onStarted", &Component::onStarted);
  }
  m_Starts.clear();
}

void Engine::callAll(std::vector<Component*>& list, const char* name, void (Component::*hook)()) {
  for (size_t i = 0; i < list.size(); i++)
    if (list[i]->m_Active && list[i]->m_Started) list[i]->call(name, hook);
}

// A wait that begins during this loop is first checked in the next frame.
void Engine::runWaits(Waiter::Queue& queue) {
  size_t count = queue.size();
  for (size_t i = 0; i < count; i++)
    if (auto* wait = static_cast<Wait*>(queue[i]); wait && (wait->isOrphan() || wait->isOver())) wait->resume();
  std::erase(queue, nullptr);
}

void Engine::enlist(Component& component) {
  if (!component.m_Started) m_Starts.push_back(&component);
  if (std::exchange(component.m_Listed, true)) return;
  if (component.m_Class->onFrame) m_Frame.push_back(&component);
  if (component.m_Class->onLateFrame) m_LateFrame.push_back(&component);
}

void Engine::freeDestroyed() {
  if (m_DestroyedObjects.empty() && m_DestroyedComponents.empty()) return;
  for (auto* list : {&m_Frame, &m_LateFrame})
    std::erase_if(*list, [](Component* component) { return component->m_Ended; });
  auto objects = std::exchange(m_DestroyedObjects, {});
  auto components = std::exchange(m_DestroyedComponents, {});
}

template <class Call> void Engine::tellAll(Call call) {
  std::vector<Ref<Component>> present;  // a call may destroy other components, or unload a scene
  for (Scene* scene : scenes.all())
    for (Component* component : scene->all<Component>()) present.push_back(component);
  for (auto& told : present)
    if (Component* component = told.get(); component && component->m_Created) try {
        call(*component);
      } catch (...) {
        logCaught(shortName(className(typeid(*component))));
      }
}

void Engine::pauseApp(bool paused) {
  if (std::exchange(m_IsPaused, paused) == paused) return;
  tellAll([paused](Component& component) { component.onAppPaused(paused); });
}

void Engine::focusApp(bool focused) {
  tellAll([focused](Component& component) { component.onAppFocused(focused); });
}

void Engine::quit() {
  if (std::exchange(m_IsQuitting, true)) return;
  pauseApp(true);
  tellAll([](Component& component) { component.onAppQuit(); });
}

}  // namespace engine
