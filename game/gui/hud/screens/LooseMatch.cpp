#include "game/gui/hud/screens/LooseMatch.h"

#include "engine/core/Content.h"
#include "engine/core/Engine.h"
#include "engine/core/Template.h"
#include "framework/modules/Project.h"
#include "framework/modules/Scene.h"
#include "framework/modules/SceneLoader.h"
#include "game/gui/hud/parts/ScriptedThumbs.h"
#include "game/gui/hud/screens/Hud.h"
#include "game/gui/hud/screens/SpectateScreen.h"
#include "game/match/field/Map.h"
#include "game/match/hub/MatchRunner.h"
#include "game/match/view/Scenery.h"
#include "lockstep/session/Session.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Gui {

using namespace engine;

static constexpr std::string_view SCENE = "GameScene1";

template <class T> static T& inMatch() { return *Engine::current().scenes.find(SCENE)->all<T>().front(); }

// Gives the players flags, titles and streaks, as if they had played for a while.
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

LooseMatch::LooseMatch(MatchChoice choice, Player player) : m_Player(std::move(player)) {
  choice.change = [change = choice.change](RuntimeConfig& config) {
    dress(config);
    change(config);
  };
  if (m_Player.isPerson) choice.person = [this](int slot) { return m_Input->PollInput(slot); };
  m_Match = std::make_unique<HeadlessMatch>(choice);
  for (double seconds = 0; seconds < m_Player.from; seconds += 1 / 60.0) m_Match->tick();
  Engine::current().scenes.loaded.add(this, [this](engine::Scene& scene) {
    if (scene.name() == SCENE) show();
  });
  Engine::current().at(Stage::Input).add(this, [this] {
    if (m_Player.isFilmed) film();
    if (m_Match->isOver()) return;
    bringAbout(m_Player.verdict, m_Match->session());
    sendDue();
  });
  Container& services = Corvane::Core::Project::start().container();
  services.bind(*this);
  services.get<Corvane::Core::SceneLoader>().LoadScenes({std::string(SCENE)});
}

LooseMatch::~LooseMatch() {
  if (m_Runner) m_Runner->stop();
}

// Builds the objects of the map's scene file: the named places that the spawn map shows. The Map component is removed,
// as it would build the scenery over many frames; show() builds it at once.
static Object& emptyMap(const std::string& name) {
  const auto file = Content::find(name.substr(0, name.find('#')), ".scene");  // a map's variants share its scene
  if (!file) return Object::create("Map");
  const Template::Root root = Template::build(*file).front();
  root.object->get<Game::Map>()->remove();
  root.object->get<Corvane::Core::Scene>()->remove();  // Scene would fail to start, as nothing is injected here
  root.object->setActive(root.isOn);
  return *root.object;
}

void LooseMatch::show() {
  buildScenery(mapData(m_Match->frame()), emptyMap(m_Match->map()));
  m_Input = inMatch<Game::LocalInput>();
  m_Runner = inMatch<Game::MatchRunner>();
  m_Runner->run(m_Match->session());
  if (m_Player.thumbs > 0) Object::create("Thumbs").add<ScriptedThumbs>().thumbs = m_Player.thumbs;
}

// One command in each tick: a second one would take the place of the first.
void LooseMatch::sendDue() {
  Frame& now = m_Match->frame();
  auto due = std::ranges::find_if(m_Player.commands,
                                  [&](const TimedCommand& each) { return now.Number >= each.at * now.updateRate(); });
  if (due == m_Player.commands.end() || m_LastSent == now.Number) return;
  m_LastSent = now.Number;
  m_Match->session().SendCommand(CommandFactories(m_Match->config()).write(due->command));
  m_Player.commands.erase(due);
}

// Opens CinematicScreen as soon as the HUD or the spectators' screen is open. In a match of bots neither of them opens,
// so film() doesn't wait for them.
void LooseMatch::film() {
  auto* gui = Corvane::Core::Project::current().container().find<Corvane::Core::GUIModule>();
  if (!gui || !gui->menu() || !gui->isScreenStateMachineInIdleState()) return;
  const GUIScreen* seen = gui->currentScreen.get();
  const bool isFight = seen ? dynamic_cast<const Hud*>(seen) || dynamic_cast<const SpectateScreen*>(seen)
                            : !m_Player.isPerson && m_Input;
  if (isFight) gui->menu()->open("CinematicScreen");
}

void LooseMatch::EndGame(bool keepInGameScene) {
  // The match has ended, and only its result is still shown. A real match stops its session here, too.
  if (keepInGameScene) m_Match->session().shutdown();
  else Engine::current().quit();
}

}  // namespace QV::Gui
