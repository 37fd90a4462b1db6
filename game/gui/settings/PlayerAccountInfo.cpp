#include "game/gui/settings/PlayerAccountInfo.h"

#include "game/accounts/AccountOffer.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {

COMPONENT(SocialIkon)
COMPONENT(PlayerAccountInfo)
OPERATION(PlayerAccountInfo, switchTo)

void SocialIkon::SetByProviders(const std::vector<IdentityUser::Record>& providers) {
  object().setActive(std::ranges::any_of(providers, [&](auto& known) { return known.providerId == m_ForProvider; }));
}

void PlayerAccountInfo::show(const FirebaseAccount& account, const Meta::DatabasePlayerInfo& player, bool isMain) {
  m_ForAccount = account;
  m_Player = player;
  m_Name->setText(player.name);
  m_Level->setText(translated("ID_LevelX", NumberFormatting::Format(player.level)));
  // Another version of the game may know heroes that this one doesn't.
  const Meta::PlayerLegend* hero = m_LegendsManager->GetPlayerLegend(player.selectedHero);
  m_Who->object().setActive(hero);
  m_Hero->setText(
      hero ? hero->name() + " · " + translated("ID_LevelX", NumberFormatting::Format(player.selectedHeroLevel)) : "");
  if (hero) m_Who->show(hero->GetSkinNameForVariant(player.selectedSkin));
  m_Guest->setActive(account.isGuestAccount());
  for (const auto& platform : m_Platforms->children())
    if (auto* icon = platform->get<SocialIkon>()) icon->SetByProviders(account.providerData());
  m_Switch->setActive(!isMain);
}

// Nobody can come back to a guest's account. So a guest is asked before he switches to another one.
void PlayerAccountInfo::switchTo() {
  if (m_GameAccountManager->isGuest()) m_EventAggregator->Publish(Events::AccountRestoreOffer{m_Player, m_ForAccount});
  else m_GameAccountManager->SwitchAccount(m_ForAccount);
}

}  // namespace QV::Gui
