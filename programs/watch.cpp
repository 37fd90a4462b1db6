// Opens a fight against bots: ./run watch --mode Plunder; with --person no, or --at 45 --picture FILE, bots fight
// alone; --film 8 takes so many pictures, FILE-1 and so on, a tenth of a second apart (or --each 2 seconds); with
// --length 20 the match ends after that time, before anybody is ahead;
// with --verdict Won, Lost or Drawn it soon ends so
// rooms: game/gui/hud game/match/view game/match/entities game/match/effects game/match/field game/match/control game/match/input game/match/headless engine framework simulation lockstep
#include "engine/core/Log.h"
#include "engine/core/ScriptedRun.h"
#include "engine/window/Program.h"
#include "framework/core/LocalizationModule.h"
#include "framework/core/Project.h"
#include "framework/core/TestLanguages.h"
#include "framework/gui/TextCheck.h"
#include "game/gui/hud/screens/LooseMatch.h"

using QV::Gui::LooseMatch;

namespace {
struct Wish {
  MatchChoice match;
  double at = 0;
  std::string picture, language, until;  // until: an object that is to be there first, such as GameWinScreen
  bool isPerson = true;
  int thumbs = 0;  // that play in a person's place, through the glass
  Verdict verdict{};
  int film = 1;  // pictures
  double each = 0.1;
};

// Takes the options that are for the match; the others are the window's.
std::vector<char*> read(int argc, char** argv, Wish& wish) {
  std::vector<char*> others;
  for (int i = 0; i < argc; i++) {
    const std::string_view option = argv[i];
    const std::string value = i + 1 < argc ? argv[i + 1] : "";
    if (option == "--mode") wish.match.mode = value;
    else if (option == "--map") wish.match.map = value;
    else if (option == "--seed") wish.match.seed = std::stoi(value);
    else if (option == "--length") wish.match.seconds = std::stoi(value);
    else if (option == "--until") wish.until = value;
    else if (option == "--each") wish.each = std::stod(value);
    else if (option == "--players") wish.match.players = std::stoi(value);
    else if (option == "--difficulty") wish.match.difficulty = std::stoi(value);
    else if (option == "--effect")
      *std::ranges::find(wish.match.effects, BattleEffect::None) = named<BattleEffect>(value).value();
    else if (option == "--language") wish.language = value;
    else if (option == "--at") wish.at = std::stod(value);
    else if (option == "--picture") wish.picture = value;
    else if (option == "--person") wish.isPerson = value == "yes";
    else if (option == "--thumbs") wish.thumbs = std::stoi(value);
    else if (option == "--verdict") wish.verdict = named<Verdict>(value).value();
    else if (option == "--film") wish.film = std::stoi(value);
    else {
      others.push_back(argv[i]);
      continue;
    }
    i++;
  }
  return others;
}
}  // namespace

int main(int argc, char** argv) {
  Wish wish;
  std::vector<char*> others = read(argc, argv, wish);
  const bool isPlayed = wish.isPerson && (wish.picture.empty() || wish.thumbs > 0);
  const double seen = isPlayed ? wish.at : 1;
  std::optional<LooseMatch> match;
  return engine::runProgram(
      int(others.size()), others.data(), {.title = "Match", .isHidden = !wish.picture.empty()},
      [&](engine::Engine& engine) {
        match.emplace(wish.match, LooseMatch::Player{isPlayed, wish.thumbs, wish.at - seen, wish.verdict});
        auto& texts = Corvane::Core::Project::current().container().get<Corvane::Core::LocalizationModule>();
        if (!wish.language.empty()) (void)Corvane::Core::speak(texts, wish.language);
        if (wish.picture.empty()) return;
        engine::ScriptedRun run(engine);
        run.until("Match");
        run.wait(seen);
        if (!wish.until.empty()) run.until(wish.until, 900);
        for (engine::Scene* scene : engine.scenes.all())
          if (engine::Object* thumbs = scene->find("Thumbs"); thumbs && !wish.until.empty())
            thumbs->setActive(false);  // they would go on at once
        const std::string name = wish.picture.substr(0, wish.picture.rfind('.'));
        for (int i = 1; i <= wish.film; i++, run.wait(wish.each)) {
          run.picture(wish.film == 1 ? wish.picture : name + "-" + std::to_string(i) + ".png");
          for (engine::Scene* scene : engine.scenes.all())
            if (engine::Object* menu = scene->find("Menu"))
              for (const std::string& text : Corvane::Core::unreadableTexts(*menu)) engine::logWarning(text);
        }
        engine.quit();
      });
}
