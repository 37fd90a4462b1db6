#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "engine/effects/Particles.h"
#include "engine/interface/Canvas.h"
#include "engine/world/Camera.h"
#include "game/gui/hud/screens/LooseMatch.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "tools/bench/Bench.h"

using namespace engine;
using namespace QV;

namespace {
// The worst that a match can show: all 20 heroes, 40 zombies and 100 bullets in one place.
struct Crowd {
  Engine engine;
  Gui::LooseMatch loose{{.mode = "Deathmatch", .seed = 3, .players = 20}, {.isPerson = false, .from = 12}};
  Game::MatchRunner* runner = nullptr;
  Game::PlayerCamera* camera = nullptr;
  std::vector<Canvas*> canvases;

  Crowd() {
    engine.drawEach = 0;
    for (int i = 0; i < 60; i++) engine.step(1 / 60.0);
    runner = engine.scenes.find("GameScene1")->all<Game::MatchRunner>().front();
    camera = engine.scenes.find("GameScene1")->all<Game::PlayerCamera>().front();
    gather(loose.match().frame());
    static_cast<Frame&>(loose.match().session().previous()).Copy(loose.match().frame());
    canvases = engine.scenes.find("GameScene1")->all<Canvas>();
    look();
    // Skips three seconds, so that the clouds in which all appeared are gone.
    for (Particles* particles : engine.scenes.find("GameScene1")->all<Particles>()) particles->advance(3);
  }

  static void gather(Frame& f) {
    // Around the first hero, whom the camera follows, so that everybody is on the screen.
    auto at = [](int i, int row) {
      const int place = (i + row * 4 + row / 2) % (row * 8);
      return Vec2{Fixed(place % row * 2 - row), Fixed(place / row * 2 - 8)};
    };
    int i = 0;
    for (const PlayerHolder& holder : f.players())
      if (auto* transform = f.get<Transform2D>(holder.character)) transform->Position = at(i++, 8);
    const ZombieDefinition& kind = assetOf<NpcDefinitions>(f).zombies.front();
    for (int z = 0; z < 40; z++) {
      const EntityRef zombie = kind.SpawnZombie(f, at(i++, 8), 0);
      ZombieDefinition::FinishSpawn(f, zombie);
    }
    for (int b = 0; b < 100; b++)
      f.add<Bullet>(f.create(), {.fromWeapon = WeaponType::SMG,
                                 .endLiveFrame = f.Number + 100,
                                 .h = 1,
                                 .rotation = Fixed(b) / 16,
                                 .lastPosition = at(b, 10)});
  }

  // Updates all views for one frame, without the match's own tick and without drawing.
  void look() {
    runner->viewUpdated(Game::Moment(loose.match().session()));
    engine.step(0);
    camera->gameCamera().look();
    for (Canvas* canvas : canvases) canvas->refresh();
  }
};
}  // namespace

BENCH(crowdInView) {
  engine::printLog(false);
  static Crowd* crowd = new Crowd;  // kept until the program ends
  crowd->look();
  const Sight& sight = crowd->camera->gameCamera().look();
  const int calls = sight.callCount(), triangles = sight.triangleCount(true);
  if (calls > 200 || triangles > 80000)
    throw std::runtime_error(std::to_string(calls) + " calls and " + std::to_string(triangles) +
                             " triangles are more than a phone can draw");
  return {"views and signs of 20 heroes, 40 zombies, 100 bullets", [] { crowd->look(); }, nullptr, 1, 0.6};
}
