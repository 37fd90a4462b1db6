#include "playtests/windows/check/SightCheck.h"

#include <algorithm>

#include "engine/core/ScriptedRun.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/RowList.h"
#include "engine/interface/TextField.h"
#include "framework/gui/ButtonCheck.h"
#include "framework/gui/TextCheck.h"
#include "framework/server/ServerModule.h"
#include "framework/texts/LocalizationModule.h"
#include "framework/texts/TestLanguages.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/HeroRequests.h"
#include "playtests/windows/check/Openings.h"
#include "playtests/windows/check/RunningGame.h"

using namespace Corvane::Core;

// Windows and buttons that may differ when they open again.
static const std::set<std::string> COMES_AND_GOES{
    "PickHeroScreen",    // may still be sliding in when it is looked at for the first time
    "NotEnoughDialog",   // has another button once the shop is unlocked
    "PiggyPopup",        // closes by itself
    "EventGainsPopup",   // closes by itself
    "Content/BecomeVip"  // isn't offered each time
};

SightCheck::SightCheck(const engine::ProgramOptions& options, double daysAhead, std::string pictures)
    : WindowCheck(options, daysAhead, !pictures.empty()), m_Pictures(std::move(pictures)) {}

static void rename(const std::string& name) {
  project().get<ServerModule>().BufferAction(QV::Server::ChangePlayerNameCommand(0, name));
  service<QV::Meta::PlayerManager>().data.ChangePlayerName(name);
}

int SightCheck::run() {
  std::vector<std::string> languages = languageNames();
  // English comes again at the end, when the player has a longer name and has won battles.
  languages.push_back("en");
  for (const std::string& language : languages) {
    const auto speaking = speak(project().get<LocalizationModule>(), language);
    while (!speaking.isDone()) {  // waits for German's download, whose dialog would cover the windows
      engine::Engine::waitForPosted(0.02);
      wait(0.02);
    }
    if (language == "trial") rename("MrMoonWalker");
    wait(0.5);
    for (const std::string& name : windowNames()) {
      openTwice(name);
      if (!m_Pictures.empty()) engine::ScriptedRun(m_Engine).picture(m_Pictures + "/" + name + "-" + language + ".png");
    }
  }
  return end();
}

void SightCheck::openTwice(const std::string& name) {
  m_Filled.clear();
  std::set<std::string> first, second;
  for (auto* buttons : {&first, &second}) {
    openAlone(name);
    for (GUIWindow* window : activeWindows()) {
      look(*window);
      if (PARTS_OF_OTHERS.contains(window->object().name())) continue;
      for (auto* button : window->object().all<engine::Button>(engine::Search::ActiveOnly))
        buttons->insert(pathOf(*button));
    }
  }
  std::vector<std::string> changed;
  std::ranges::set_symmetric_difference(first, second, std::back_inserter(changed));
  for (const std::string& button : changed)
    if (!COMES_AND_GOES.contains(button) && !COMES_AND_GOES.contains(name))
      complain(button + " is there only the " + (first.contains(button) ? "first" : "second") + " time");
}

// The y position of the list row that contains `part`; 0 outside lists. A RowList reuses its labels for other entries,
// and the position tells which entry a label shows.
static float placeInList(const engine::Object& part) {
  const engine::Object* row = &part;
  while (row->parent() && !row->parent()->get<engine::RowList>()) row = row->parent();
  return row->parent() ? row->rect()->anchoredPosition().y : 0;
}

void SightCheck::look(GUIWindow& window) {
  for (const std::string& text : unreadableTexts(window.object())) complain(text);
  for (const std::string& text : smallTexts(window.object())) complain(text);
  for (const std::string& text : deadButtons(window.object())) complain(text);
  for (auto* label : window.object().all<engine::Label>(engine::Search::ActiveOnly))
    if (!label->text().empty()) m_Filled.emplace(label, placeInList(label->object()));
    else if (m_Filled.contains({label, placeInList(label->object())}) && !label->object().above<engine::TextField>())
      complain(label->object().name() + " of " + label->object().parent()->name() + " isn't filled again");
}
