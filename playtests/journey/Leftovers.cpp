#include "playtests/journey/Leftovers.h"

#include "engine/core/Living.h"
#include "framework/events/LivingSubscriptions.h"
#include "framework/modules/Project.h"
#include "framework/server/ServerModule.h"

using namespace engine;

Leftovers::Leftovers(Engine& engine) : m_Engine(engine) {
  engine.at(Stage::Layout).add(this, [this] { look(); });
}

void Leftovers::look() {
  constexpr int ENOUGH = 4;  // frames after which the tasks of a closed scene have ended
  const Scenes& scenes = m_Engine.scenes;
  if (scenes.find("MainMenu") || scenes.find("FtueScene")) m_Before.reset();
  const bool isBetween = scenes.all().size() == 3 && scenes.find("MainSystemMenu");
  m_Frames = isBetween ? m_Frames + 1 : 0;
  if (m_Frames != ENOUGH) return;
  const Living now = count();
  auto compare = [this](size_t before, size_t after, const char* what) {
    if (after > before) found.insert("a battle left " + std::to_string(after - before) + " " + what + " behind");
  };
  if (m_Before) {
    compare(m_Before->objects, now.objects, "objects");
    compare(m_Before->subscriptions, now.subscriptions, "subscriptions");
    if (!m_Before->isAsking && !now.isAsking) compare(m_Before->tasks, now.tasks, "waiting tasks");
  }
  m_Before = now;
}

static size_t partsOf(const Object& object) {
  size_t count = 1 + object.components().size();
  for (const auto& child : object.children()) count += partsOf(*child);
  return count;
}

// Of the objects in scenes, only the roots are counted: below them, a pool may grow, such as that of sounds. The kept
// scene isn't counted at all, as templates stay there once they were used.
Leftovers::Living Leftovers::count() const {
  const auto& server = Corvane::Core::Project::current().container().get<Corvane::Core::ServerModule>();
  Living living{livingReferables(), Corvane::Core::livingSubscriptions(), m_Engine.frameWaits.size(),
                server.isProcessing()};
  for (const Scene* scene : m_Engine.scenes.all())
    for (const auto& root : scene->roots()) living.objects -= partsOf(*root) - (scene != &m_Engine.scenes.kept());
  return living;
}
