/*
 * Offers the step that fits the friendship between the player and the owner of the shown profile.
 * show() stores whose profile it is and hides the whole part in the player's own. Initialize()
 * turns the state from FriendsManager into buttons, and it runs again on FriendsChanged and after
 * a request was sent.
 */
#include "framework/gui/WindowKit.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/ClanParts.h"
#include "game/gui/widgets/ProfilePartGui.h"
#include "game/looks/PlayerProfile.h"
#include "game/social/FriendsManager.h"

namespace QV::Gui::Social {

// Buttons in somebody else's profile: to ask for his friendship, to accept it or to end it.
class ProfileFriendGui : public ProfilePartGui {
 public:
  NEEDS(m_FriendsManager, m_PlayerManager)
  void show(const Meta::PlayerProfileData& profile) override {
    m_PlayerId = profile.playerId;
    m_Name = Clan::ClansGui::plainName(profile.playerName);
    object().setActive(m_PlayerId != m_PlayerManager->data.playerId());
    Initialize();
  }
  void Initialize() override {
    using enum Meta::FriendsManager::FriendState;
    const auto state = m_FriendsManager->GetFriendStatus(m_PlayerId);
    // One button serves two states: it asks a stranger, and it accepts somebody who has already
    // asked.
    m_Add->object().setActive(state == None || state == Haverequest);
    m_Add->get<Label>()->setText("<icon=plus> " +
                                 translated(state == Haverequest ? "ID_AcceptFriend" : "ID_AddToFriends"));
    m_Sent->setActive(state == Asked);
    m_Remove->setActive(state == Friend);
  }
  void ConnectEvents() override { refreshOn<Events::FriendsChanged>(); }
  Task<> add() {
    auto wait = Wait();
    // Asked anew at the press, with the same test that chose the button's text.
    const bool hasAsked =
        m_FriendsManager->GetFriendStatus(m_PlayerId) == Meta::FriendsManager::FriendState::Haverequest;
    if (hasAsked) co_await m_FriendsManager->SendAcceptFriendRequest(m_PlayerId);
    else co_await m_FriendsManager->SendFriendRequestAsync(m_PlayerId);
    Initialize();
  }
  Task<> remove() {
    // Copied before the question, because the profile may show somebody else by the time it is
    // answered. The friendship that ends must be the one the player was asked about.
    const std::string playerId = m_PlayerId;
    const std::string remove = translated("ID_RemoveFromFriends");
    const bool isSure = co_await ask(remove, translated("ID_RemoveXFromFriendsQm", m_Name), remove);
    if (!isSure) co_return;
    auto wait = Wait();
    co_await m_FriendsManager->SendCancelFriendship(playerId);
    Initialize();
  }
  FIELDS(m_Add, m_Sent, m_Remove)

 private:
  Ref<Meta::FriendsManager> m_FriendsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  std::string m_PlayerId, m_Name;
  Ref<Button> m_Add;
  Ref<Object> m_Sent, m_Remove;
};
COMPONENT(ProfileFriendGui)
OPERATION(ProfileFriendGui, add)
OPERATION(ProfileFriendGui, remove)

}  // namespace QV::Gui::Social
