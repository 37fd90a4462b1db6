#include <charconv>

#include "engine/interface/TextField.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/clans/office/ClanNameFieldGui.h"
#include "game/gui/clans/office/EmblemChangeDialog.h"
#include "game/gui/widgets/ClanParts.h"
#include "game/gui/widgets/PlayerIdentity.h"

namespace QV::Gui::Clan {
using Server::Currency;

// A message of the clan, and a button that saves it, with the price for that. The button can be pressed once the text
// has been changed.
class ClanMessageGui : public GUIElement {
 public:
  void FirstInitialize() override {
    m_Input->changed.add(this, [this] { update(); });
  }
  // A new message of the clan replaces what the player has begun to write; other changes of the clan don't.
  void show(const std::string& message, int price, bool isNew) {
    if (isNew || message != m_Message) m_Input->setText(message);
    m_Message = message;
    m_Price = price;
    update();
  }
  std::string text() const { return m_Input->text(); }
  FIELDS(m_Input, m_Count, m_Change)

 private:
  void update() {
    m_Count->setText(translated("ID_XSlashYNumbers", m_Input->characterCount(), MOST_CHARACTERS));
    const Server::Cost price{Currency::Bucks, m_Price};
    m_Change->get<Label>()->setText(translated("ID_Change") + (m_Price > 0 ? "  " + Meta::Wallet::textOf(price) : ""));
    m_Change->setInteractable(m_Input->text() != m_Message);
  }
  static constexpr int MOST_CHARACTERS = 100;
  std::string m_Message;
  int m_Price = 0;
  Ref<TextField> m_Input;
  Ref<Label> m_Count;
  Ref<Button> m_Change;
};
COMPONENT(ClanMessageGui)

// The tab where a clan's leaders change its name, look, messages and the terms for joining.
class ClanDetailsManageTab : public GUITab {
 public:
  NEEDS(m_ClanManager, m_PlayerManager, m_Emblems)
  void FirstInitialize() override {
    m_Name->changed.add(this, [this] { m_Rename->setInteractable(m_Name->isReady()); });
  }
  void Initialize() override {
    const Meta::ClanDataRaw* clan = m_ClanManager->clanData();
    if (!clan) return;
    ClansGui::TryGetEmblemFromString(clan->ico, m_Look.frame, m_Look.icon);
    m_Look.flag = clan->flag;
    m_Emblem->Initialize(m_Look.frame, m_Look.icon);
    m_Flag->Initialize(m_Look.flag);
    const bool isNew = !std::exchange(m_IsFilled, true);
    if (isNew || clan->name != m_Name->originalValue()) m_Name->show(clan->name);
    const Server::Cost price{Currency::Gold, m_ClanManager->changeNamePriceGold()};
    m_Rename->get<Label>()->setText(translated("ID_Change") + "  " + Meta::Wallet::textOf(price));
    m_Topic->show(clan->topic, m_ClanManager->topicChangeCost(), isNew);
    m_FreeAgain->object().setActive(m_ClanManager->topicChangeCost() > 0);
    m_FreeAgain->Initialize([this, free = clan->lastTopicChange + TimeTools::day] {
      return m_PlayerManager->serverTime.secondsUntil(free);
    });
    m_Recruitment->show(clan->recruitMessage, m_ClanManager->recruitmentChangeCost(), isNew);
    // What the player has changed here stays, and is sent when he leaves the tab. The rest follows the clan's data, as
    // other leaders may change them.
    if (isNew || m_AutoJoin->isOn() == m_Known.autoJoin) m_AutoJoin->setOn(clan->autoJoin);
    if (isNew || threshold() == m_Known.autoJoinThreshold)
      m_Threshold->setText(std::to_string(clan->autoJoinThreshold));
    m_Known = *clan;
  }
  void ConnectEvents() override { refreshOn<Events::ClanUpdated>(); }
  void DisconnectEvents() override {
    if (std::exchange(m_IsFilled, false)) (void)m_ClanManager->ChangeAutojoin(m_AutoJoin->isOn(), threshold());
  }
  void changeEmblem() { change(EmblemChangeDialog::EMBLEM_TAB); }
  void changeFlag() { change(EmblemChangeDialog::FLAG_TAB); }
  Task<> rename() {
    auto wait = Wait();
    (void)co_await m_ClanManager->ChangeName(m_Name->value());
  }
  Task<> changeTopic() {
    auto wait = Wait();
    (void)co_await m_ClanManager->ChangeTopic(m_Topic->text());
  }
  Task<> changeRecruitment() {
    auto wait = Wait();
    (void)co_await m_ClanManager->ChangeRecruitMessage(m_Recruitment->text());
  }
  FIELDS(m_Emblem, m_Flag, m_Name, m_Rename, m_AutoJoin, m_Threshold, m_Topic, m_FreeAgain, m_Recruitment)

 private:
  void change(int tab) {
    m_Emblems->ShowFor(tab, m_Look, [this, former = m_Look](const ClanLook& look) {
      if (look.frame != former.frame || look.icon != former.icon)
        (void)m_ClanManager->ChangeIcon(ClansGui::GetEmblemString(look.frame, look.icon));
      if (look.flag != former.flag) (void)m_ClanManager->ChangeFlag(look.flag);
    });
  }
  int threshold() const {
    const std::string text = m_Threshold->text();
    int level = 1;
    std::from_chars(text.data(), text.data() + text.size(), level);
    return std::clamp(level, 1, m_PlayerManager->data.playerLevelMax());
  }

  Ref<Meta::ClanManager> m_ClanManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  GUIReference<EmblemChangeDialog> m_Emblems;
  ClanLook m_Look;
  Meta::ClanDataRaw m_Known;
  bool m_IsFilled = false;  // the fields show the clan's data
  Ref<ClanEmblemGui> m_Emblem;
  Ref<FlagGui> m_Flag;
  Ref<ClanNameFieldGui> m_Name;
  Ref<Button> m_Rename;
  Ref<Toggle> m_AutoJoin;
  Ref<TextField> m_Threshold;
  Ref<ClanMessageGui> m_Topic, m_Recruitment;
  Ref<TimeUpdater> m_FreeAgain;
};
COMPONENT(ClanDetailsManageTab)
OPERATION(ClanDetailsManageTab, changeEmblem)
OPERATION(ClanDetailsManageTab, changeFlag)
OPERATION(ClanDetailsManageTab, rename)
OPERATION(ClanDetailsManageTab, changeTopic)
OPERATION(ClanDetailsManageTab, changeRecruitment)

}  // namespace QV::Gui::Clan
