#include "game/gui/tasks/TaskRecordGui.h"

#include "framework/presets/ColorPreset.h"
#include "game/flow/events/ShopEvents.h"

namespace QV::Gui {

COMPONENT(TaskRecordGui)
OPERATION(TaskRecordGui, press)
OPERATION(TaskRecordGui, skip)

void TaskRecordGui::show(Task task, Claim claim) {
  m_Task = std::move(task);
  m_OnClaim = std::move(claim);
  m_Flash.kill();
  m_White->setAlpha(0);
  const bool isLocked = m_Task->isLockedByPass(), canClaim = m_OnClaim && m_Task->canBeClaimed();
  const bool isSkippable = m_OnClaim && !isLocked && !m_Task->isCompleted();
  m_Claim->setActive(canClaim);
  m_Skip->setActive(isSkippable);
  m_Pass->setActive(isLocked);
  m_PassGround->setActive(isLocked);
  m_Glow->setActive(canClaim);

  const Server::RewardDataRaw* reward = m_Task->rewards.empty() ? nullptr : &m_Task->rewards.front();
  m_Amount->setText(translated("ID_SymbolPlusX", NumberFormatting::Format(reward ? reward->amount : 0)));
  m_Text->setText(m_Task->GetFormatedText());
  const bool isForClass = m_Task->kind && m_Task->kind->option == Meta::AssignmentOption::Class;
  m_Sign->object().setActive(isForClass);
  if (isForClass) m_Sign->setSprite("class-" + m_Task->condition.name);
  m_Text->object().rect()->setOffsets({isForClass ? 70.f : 0.f, -126}, {0, -22});
  // The text makes room for what stands at the row's right end.
  constexpr float HEIGHT = 214, LEFT = 212, CLAIM = 290, SKIP = 168, NOTHING = 30;
  m_Middle->rect()->setOffsets({LEFT, -HEIGHT}, {canClaim ? -CLAIM : isSkippable ? -SKIP : -NOTHING, 0});
  showWay();
}

// The bar of a task that was begun is never empty, even if only a hundredth is done.
void TaskRecordGui::showWay() {
  constexpr float LEAST = 0.1f;
  const float part = m_Task->percentageProgress();
  m_Filled->setAmount(part > 0 ? std::max(part, LEAST) : 0);
  m_Filled->setColor(m_Task->isCompleted() ? *paletteColor("action") : Graphic::ColorPreset::get().taskGreen);
  m_BarText->setText(m_Task->isCompleted() ? "<color=ink><icon=check></color> " + translated("ID_Completed")
                                           : NumberFormatting::Format(m_Task->progress) + " / " +
                                                 NumberFormatting::Format(m_Task->target));
}

void TaskRecordGui::press() {
  if (m_OnClaim && m_Task->canBeClaimed()) return m_OnClaim(*this, m_Task);
  if (m_Task->isLockedByPass()) m_EventAggregator->Publish(Events::OpenPassOffer());
}
void TaskRecordGui::ShowClaimedAnim() {
  constexpr float SECONDS = 0.275f;
  m_Claim->setActive(false);
  m_Flash = fadeTo(*m_White, 1, SECONDS).ease(Ease::OutSine).unscaled();
}
void TaskRecordGui::onDisabled() {
  m_Flash.kill();
  GUIElement::onDisabled();
}

}  // namespace QV::Gui
