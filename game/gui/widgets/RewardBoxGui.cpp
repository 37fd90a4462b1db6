#include "game/gui/widgets/RewardBoxGui.h"

#include "game/crates/CratesGui.h"
#include "game/gui/widgets/RewardDetails.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/RewardToCome.h"

namespace QV::Gui {
using Server::RewardDataRaw, Server::RewardType;

COMPONENT(RewardBoxGui)
OPERATION(RewardBoxGui, press)

void RewardBoxGui::show(const RewardDataRaw& reward, State state, std::function<void()> pressed) {
  m_Record = reward;
  m_State = state;
  m_Pressed = std::move(pressed);
  m_Description = "";
  m_Way.reset();
  Initialize();
}
void RewardBoxGui::tellOfCrate(std::string description, Events::CrateWay way) {
  m_Description = std::move(description);
  m_Way = std::move(way);
}

void RewardBoxGui::Initialize() {
  const auto shown =
      m_Record && isToCome() ? Meta::rewardToCome(*m_Record, m_PlayerManager->data, *m_LegendsManager) : m_Record;
  auto look = shown ? RewardLook::of(*shown, *m_LegendsManager) : std::nullopt;
  object().setActive(look.has_value());
  if (!look) return;
  look->isOwned &= isToCome();  // no "Owned" tag on a claimed reward: the player may own it because he claimed it
  paint(*look);
  get<Button>()->setInteractable(m_Pressed || !look->effect.empty() || hasDetails(*m_Record));
}

void RewardBoxGui::ConnectEvents() { refreshOn<Meta::LegendsManager>(); }  // some looks are downloaded later

void RewardBoxGui::paint(const RewardLook& look) {
  const bool isCrate = m_Record->type == RewardType::Lootbox;
  const std::string amount = isCrate ? "" : look.amountText();
  // The name of hero cards tells whose they are: "Sarah", or "Rare hero cards" for any hero of that rarity.
  const bool isHeroCards = look.isUnknown || m_Record->type == RewardType::HeroCard;
  const std::string& title = isHeroCards ? look.name : look.title;
  m_Title->setText((m_State == State::Locked ? "<icon=lock> " : "") + title);
  m_Reward->show(look);
  if (isCrate) m_Sparkle->show(m_Record->param);
  m_Sparkle->object().setActive(isCrate && m_State != State::Claimed);
  // A reward without an amount shows its name in the amount's place, unless the title already has the name, or the box
  // has no title and is named elsewhere.
  const bool isNamedElsewhere = look.name == title || !m_Title->object().isSwitchedOn();
  const std::string name = isCrate ? CratesGui::GetName(m_Record->param, false, *m_Localization) : look.name;
  m_Amount->setText(!amount.empty() || isNamedElsewhere ? amount : name);
  m_Count->setText(isCrate && look.amount > 1 ? look.amountText() : "");
  m_Count->object().setActive(!m_Count->text().empty());
  get<Image>()->setEdgeColor(look.color.withAlpha(m_State == State::Locked ? 0.35f : 0.9f));
  m_Claimable->setActive(m_State == State::Claimable);
  m_Claimed->setActive(m_State == State::Claimed);
}

void RewardBoxGui::press() {
  if (m_Pressed) return m_Pressed();
  if (const RewardLook& look = *m_Reward->look(); !look.effect.empty())
    return m_Elements->ShowTooltip(object(), look.effect, {.isAnswer = true, .title = look.name});
  openDetails(*m_EventAggregator, *m_Record, {m_Record->param, m_Description, m_Way, m_State == State::Claimed});
}

}  // namespace QV::Gui
