#include "game/gui/hud/screens/LooseMatch.h"

#include "engine/core/Engine.h"
#include "framework/modules/Project.h"
#include "framework/modules/SceneLoader.h"
#include "game/gui/hud/parts/ScriptedThumbs.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/view/Scenery.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Gui {

using namespace engine;

static constexpr std::string_view SCENE = "GameScene1";

template <class T> static T& inMatch() { return *Engine::current().scenes.find(SCENE)->all<T>().front(); }

// All look as if they had played for a while.
static void dress(RuntimeConfig& config) {
  int number = 0;
  for (BotPreset& bot : config.bots) {
    bot.playerData.flag = ++number;
    bot.playerData.title = number % 3;
    bot.playerData.winstreak = number;
  }
  config.bots.at(1).playerData.playerName = "WwwMaximilianWww";
  for (BoosterType booster : {BoosterType::SpeedUp, BoosterType::KillAndHeal, BoosterType::DashSpeedUp})
    config.bots.front().playerData.boosters.AddBooster(booster, 0, 2);
}

LooseMatch::LooseMatch(MatchChoice choice, Player player) : m_Player(player) {
  choice.change = [change = choice.change](RuntimeConfig& config) {
    dress(config);
    change(config);
  };
  if (player.isPerson) choice.person = [this](int slot) { return m_Input->PollInput(slot); };
  m_Match = std::make_unique<HeadlessMatch>(choice);
  for (double seconds = 0; seconds < player.from; seconds += 1 / 60.0) m_Match->tick();
  Engine::current().scenes.loaded.add(this, [this](engine::Scene& scene) {
    if (scene.name() == SCENE) show();
  });
  Engine::current().at(Stage::Input).add(this, [this] {
    if (!m_Match->isOver()) bringAbout(m_Player.verdict, m_Match->session());
  });
  Container& services = Corvane::Core::Project::start().container();
  services.bind(*this);
  services.get<Corvane::Core::SceneLoader>().LoadScenes({std::string(SCENE)});
}

void LooseMatch::show() {
  buildScenery(mapData(m_Match->frame()), Object::create("Map"));
  m_Input = inMatch<Game::LocalInput>();
  inMatch<Game::MatchRunner>().run(m_Match->session());
  if (m_Player.thumbs > 0) Object::create("Thumbs").add<ScriptedThumbs>().thumbs = m_Player.thumbs;
}

void LooseMatch::EndGame(bool keepInGameScene) {
  if (!keepInGameScene) Engine::current().quit();
}

}  // namespace QV::Gui
