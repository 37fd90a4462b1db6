// Reads all content, builds matches from it, and names every mistake with its place
// CMake links: framework/content framework/texts game/assignments game/looks game/heroes game/heroes/roster game/shop game/shop/offers game/gear/match game/match/builders simulation lockstep
#include <set>

#include "engine/core/Content.h"
#include "framework/content/ConfigurationsModule.h"
#include "framework/content/ContentCheck.h"
#include "framework/content/SheetVersions.h"
#include "framework/texts/TranslationCheck.h"
#include "game/assignments/RewardCheck.h"
#include "game/heroes/HeroTextCheck.h"
#include "game/looks/LooksCheck.h"
#include "game/looks/NamesCheck.h"
#include "game/match/builders/MatchCheck.h"
#include "game/shop/OfferValueCheck.h"
#include "game/shop/offers/OffersCheck.h"
#include "simulation/ai/BehaviourFiles.h"
#include "simulation/maps/MapCompiler.h"
#include "tools/options/Options.h"

int main(int argc, char** argv) {
  bool showsTexts = false, mends = false;
  readOptions(argc, argv,
              {{"--texts", showsTexts, "shows the texts of heroes"},
               {"--mend", mends, "gives tables that were changed a new version, by which players get them"}});
  auto mistakes = checkSheets("content/Configurations");
  for (std::string& mistake : checkVariants("content/Configurations", "content/variants"))
    mistakes.push_back(std::move(mistake));
  if (mistakes.empty()) {  // matches from wrong sheets would only repeat these mistakes
    if (mends) raiseVersions("content/Configurations");
    mistakes = checkMatches("content");
    for (std::string& mistake : checkVersions("content/Configurations")) mistakes.push_back(std::move(mistake));
  }
  for (const std::string& name : mapNames("content/maps")) {
    Assets assets;
    for (std::string& mistake : loadMap(assets, "content/maps", name)) mistakes.push_back(std::move(mistake));
  }
  Assets behaviours;
  for (std::string& mistake : Behaviour::load(behaviours, "content/behaviours")) mistakes.push_back(std::move(mistake));
  engine::Content::setFolder("content");
  engine::Content::addFolder("downloads");  // files that clients download
  ConfigurationsModule tables("content/Configurations");
  QV::Meta::HeroTextCheck texts = QV::Meta::checkHeroTexts(tables);
  mistakes.insert(mistakes.end(), texts.mistakes.begin(), texts.mistakes.end());
  for (std::string& mistake : QV::Gui::checkLooks(tables)) mistakes.push_back(std::move(mistake));
  auto rewards = QV::Meta::checkRewards(tables);
  if (rewards.empty()) rewards = QV::Meta::checkOfferValues(tables);  // needs rewards without mistakes
  for (std::string& mistake : rewards) mistakes.push_back(std::move(mistake));
  for (std::string& mistake : QV::Meta::checkOffers(tables)) mistakes.push_back(std::move(mistake));
  for (std::string& mistake : Corvane::Core::checkTranslations()) mistakes.push_back(std::move(mistake));
  for (std::string& mistake :
       checkNames({"content", "simulation", "engine", "framework", "game", "servers", "playtests", "programs"}))
    mistakes.push_back(std::move(mistake));
  if (showsTexts) std::printf("%s\n", texts.sheet.c_str());
  std::set<std::string> told;  // so that a mistake which several checks find is printed once
  for (const std::string& mistake : mistakes)
    if (told.insert(mistake).second) std::printf("%s\n", mistake.c_str());
  if (mistakes.empty()) {
    std::printf("The content is fine.\n");
    return 0;
  }
  std::printf("%zu mistakes\n", told.size());
  return 1;
}
