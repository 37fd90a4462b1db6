// Opens a single fight against bots, without a menu
// CMake links: game/gui/hud game/flow/gameflow game/match/builders game/match/view game/match/entities game/match/effects game/match/field game/match/control game/match/input game/match/headless engine framework simulation lockstep
#include <filesystem>

#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/core/ScriptedRun.h"
#include "engine/window/Program.h"
#include "framework/gui/TextCheck.h"
#include "framework/modules/Project.h"
#include "framework/texts/LocalizationModule.h"
#include "framework/texts/TestLanguages.h"
#include "game/flow/gameflow/StartedMode.h"
#include "game/gui/hud/screens/LooseMatch.h"
#include "game/match/headless/MatchOptions.h"

using QV::Gui::LooseMatch, QV::Gui::TimedCommand;

int main(int argc, char** argv) {
  MatchChoice choice;
  LooseMatch::Player player;
  std::string picture, language, awaited;
  double at = 0, each = 0.1;  // seconds until the first picture, and from one to the next
  int film = 1;               // number of pictures
  std::vector<Option> own = optionsOf(choice);
  own.insert(own.end(), {{"--person", player.isPerson, "no: bots fight alone, as they do in pictures"},
                         {"--thumbs N", player.thumbs, 0, 2, "play in the person's place, by touching the screen"},
                         {"--length SECONDS", choice.seconds, 1, 3600, "the match ends then, before anybody is ahead"},
                         {"--verdict HOW", player.verdict, "how it soon ends"},
                         {"--picture FILE", picture, Path::New, "draws it instead"},
                         {"--at SECONDS", at, 0, 3600, "what has happened before isn't seen"},
                         {"--until OBJECT", awaited, "the picture waits until it is there, such as EndGameScreen"},
                         {"--command NAME@SECONDS",
                          [&player](const std::string& text) { player.commands.push_back(TimedCommand::of(text)); },
                          "does what only developers can, such as DebugKillAllCommand@5; also DebugAddXpCommand=50@5"},
                         {"--filming", player.isFilmed, "without the HUD, and with two sliders for the camera"},
                         {"--film N", film, 1, 1000, "so many pictures, FILE-1 and so on"},
                         {"--each SECONDS", each, 0, 3600, "time between them"},
                         {"--language NAME", language, Corvane::Core::languageNames, "what the game speaks"}});
  const engine::ProgramOptions options(argc, argv, std::move(own));
  const bool isPlayed = player.isPerson && (picture.empty() || player.thumbs > 0 || !player.commands.empty());
  const double seen = isPlayed ? at : 1;
  std::optional<LooseMatch> match;
  // The mode of the fight. It decides whether enemies have health bars, and which introduction is shown.
  std::optional<QV::StartedMode> flow;
  bool hasCome = true;
  const auto start = [&](engine::Engine& engine) {
    player.isPerson = isPlayed;
    player.from = at - seen;
    match.emplace(choice, player);
    engine::Content::addFolder("downloads");  // in place of the server that would send these files
    engine::Container& services = Corvane::Core::Project::current().container();
    ConfigurationsModule tables("content/Configurations");  // needed now: the services load their tables only later
    if (auto mode = GameModeSetting::named(tables, match->match().mode())) {
      mode->pickedMapName = match->match().map();
      services.bind(flow.emplace(std::make_shared<GameModeSetting>(std::move(*mode))));
    }
    auto& texts = services.get<Corvane::Core::LocalizationModule>();
    if (!language.empty()) (void)Corvane::Core::speak(texts, language);
    if (picture.empty()) return;
    engine::ScriptedRun run(engine);
    run.until("Match");
    run.wait(seen);
    hasCome = awaited.empty() || run.until(awaited, 900);
    if (!hasCome) {
      engine::logError(awaited + " never came");
      return engine.quit();
    }
    for (engine::Scene* scene : engine.scenes.all())
      if (engine::Object* thumbs = scene->find("Thumbs"); thumbs && !awaited.empty())
        thumbs->setActive(false);  // else these scripted thumbs would at once tap what was awaited
    const std::string name = std::filesystem::path(picture).replace_extension();
    for (int i = 1; i <= film; i++, run.wait(each)) {
      run.picture(film == 1 ? picture : name + "-" + std::to_string(i) + ".png");
      for (engine::Scene* scene : engine.scenes.all())
        if (engine::Object* menu = scene->find("Menu"))
          for (const std::string& text : Corvane::Core::unreadableTexts(*menu)) engine::logWarning(text);
    }
    engine.quit();
  };
  const int failed = engine::runProgram(options, {.title = "Match", .isHidden = !picture.empty()}, start);
  return hasCome ? failed : 1;
}
