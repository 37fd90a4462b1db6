// Buttons of the main screen that lead out of the game. They are hidden in a party, as its other members would have to
// wait.
#include "engine/core/Log.h"
#include "framework/content/Constants.h"
#include "framework/device/URLOpener.h"
#include "framework/gui/TextWithLink.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/HomeEvents.h"
#include "game/flow/events/IParty.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/MainScreenButtonBase.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/requests/SocialRequests.h"
#include "game/social/InboxManager.h"

namespace QV::Gui {

// The button for a questionnaire, which each player answers once. A player who stays with the questionnaire for a while
// counts as having answered it, and a letter thanks him. If he goes on in the game earlier, he can still answer it
// another time.
class LinksWidget : public MainScreenButtonBase {
 public:
  NEEDS(m_Party, m_Tables, m_PlayerManager, m_ServerModule, m_InboxManager)
  bool isUnlocked() const override {
    const int battles = generalNumber(m_Tables->tables(), "QuestionaryBattles");  // below 0: no questionnaire
    const Meta::PlayerData& player = m_PlayerManager->data;
    return !m_IsAnswering && !address().empty() && !IParty::hasTeamMates(m_Party.get()) && battles >= 0 &&
           player.totalPlayedBattles() >= battles && !player.questionaryAnswered();
  }
  void answer() {
    m_IsAnswering = true;
    (void)QuestionaryCheck(Time::unscaledNow() + generalNumber(m_Tables->tables(), "QuestionaryRewardIn"));
    m_EventAggregator->Publish(Events::MainScreenButtonsChanged{});
    URLOpener::OpenUrl(address());
  }

 private:
  std::string address() const { return TextWithLink::addressOf(stringConstant(m_Tables->tables(), "QuestionaryUrl")); }
  // The questionnaire is open in the browser. It counts as answered if the game stays on the main screen until `limit`.
  Task<> QuestionaryCheck(double limit) {
    engine::logInfo("#FEEDBACK# wait to send till " + std::to_string(limit));
    const Ref<Object> home = object().parent();
    co_await until([&] { return Time::unscaledNow() >= limit || !home->isActive(); });
    m_IsAnswering = false;
    if (!home->isActive()) co_return;
    engine::logInfo("#FEEDBACK# send done");
    m_PlayerManager->data.setQuestionaryAnswered(true);
    co_await m_ServerModule->LoadRequest(std::make_shared<Server::QuestionaryDoneAction>(*m_InboxManager));
  }

  OptionalRef<IParty> m_Party;
  Ref<TablesModule> m_Tables;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<ServerModule> m_ServerModule;
  Ref<Meta::InboxManager> m_InboxManager;
  bool m_IsAnswering = false;
};
COMPONENT(LinksWidget)
OPERATION(LinksWidget, answer)

// Sends a link to the game to friends who don't play it yet.
class InviteGameWP : public MainScreenButtonBase {
 public:
  NEEDS(m_Party, m_Tables, m_Elements)
  bool isUnlocked() const override { return !address().empty() && !IParty::hasTeamMates(m_Party.get()); }
  void share() {  // Device::share() returns true if it has copied the text to the clipboard
    if (Device::get().share(translated("ID_Share_Title"), translated("ID_Share_Message", address())))
      m_Elements->ShowTooltip(object(), translated("ID_Copied"));
  }

 private:
  std::string address() const { return stringConstant(m_Tables->tables(), "InviteToGameUrl"); }

  OptionalRef<IParty> m_Party;
  Ref<TablesModule> m_Tables;
  GUIReference<SpecialElementsOverlay> m_Elements;
};
COMPONENT(InviteGameWP)
OPERATION(InviteGameWP, share)

// Opens the page where players talk about the game.
class DiscordWP : public MainScreenButtonBase {
 public:
  NEEDS(m_Party, m_Links)
  bool isUnlocked() const override {
    return m_Links && !m_Links->discordUrl.empty() && !IParty::hasTeamMates(m_Party.get());
  }
  void open() { Device::get().openBrowser(TextWithLink::addressOf(m_Links->discordUrl)); }

 private:
  OptionalRef<IParty> m_Party;
  OptionalRef<ExternalWebLinks> m_Links;
};
COMPONENT(DiscordWP)
OPERATION(DiscordWP, open)

}  // namespace QV::Gui
