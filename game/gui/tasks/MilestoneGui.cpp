#include "game/gui/tasks/MilestoneGui.h"

#include "engine/world/MeshImage.h"
#include "framework/presets/ColorPreset.h"
#include "game/flow/events/RewardEvents.h"
#include "game/gui/widgets/RewardGui.h"

namespace QV::Gui {

// "15" for money, "×3" for anything else; empty for a single thing.
static std::string amountIn(const RewardGui& reward) {
  return reward.look() && reward.look()->amount > 1 ? reward.look()->amountText() : "";
}

// A milestone on the bar. A press tells what is in its crate.
class MilestonePointGui : public GUIElement {
 public:
  void show(const Meta::AssignmentGroup::Milestone& milestone, float place) {
    m_Milestone = milestone;
    object().rect()->setAnchors({place, 0.5f}, {place, 0.5f});
    object().rect()->setAnchoredPosition({0, 0});
    const bool hasReward = !milestone.rewards.empty();
    m_Reward->object().setActive(hasReward);
    if (hasReward) m_Reward->show(milestone.rewards.front());
    m_Amount->setText(hasReward ? amountIn(*m_Reward) : "");
    m_Target->setText(NumberFormatting::Format(milestone.target));
    m_Done->setActive(milestone.claimed);
  }
  void press() {
    if (const auto* crate = m_Milestone.GetCrateReward())
      m_EventAggregator->Publish(
          Events::OpenCrateContent{.crateId = crate->param,
                                   .description = translated("ID_CrateNoteAssignmentX", m_Milestone.target),
                                   .isClaimed = m_Milestone.claimed});
  }
  FIELDS(m_Reward, m_Amount, m_Target, m_Done)

 private:
  Meta::AssignmentGroup::Milestone m_Milestone;
  Ref<RewardGui> m_Reward;
  Ref<Label> m_Amount, m_Target;
  Ref<Object> m_Done;
};
COMPONENT(MilestonePointGui)
OPERATION(MilestonePointGui, press)

COMPONENT(MilestoneGui)
OPERATION(MilestoneGui, press)

void MilestoneGui::show(Meta::AssignmentGroup& group) {
  m_ShownGroup = &group;
  const int due = group.milestoneIndexToClaim(), most = std::max(group.maxToGet(), 1);
  m_Giver->setMesh("TaskGiver_" + group.groupCode);
  m_What->setText(headline(due));
  m_Way->setActive(due < 0);
  m_Prize->setActive(due >= 0);
  m_Glow->setActive(due >= 0);
  m_Filled->setAmount(float(group.tasksClaimed()) / float(most));
  const auto& colors = Graphic::ColorPreset::get();
  const Color own = colors.GetTaskColor(group.groupCode);
  m_Filled->setColor(group.isFullyClaimed() ? own.withAlpha(0.7f) : colors.taskGreen);
  get<Image>()->setEdgeColor(own.withAlpha(group.isFullyClaimed() ? 0.5f : 0.9f));
  m_Counted->setText(group.tasksClaimed() < most
                         ? NumberFormatting::Format(group.tasksClaimed()) + " / " + NumberFormatting::Format(most)
                         : "");
  const auto& milestones = group.milestones();
  m_Points->show(int(milestones.size()), [&](int i, Object& point) {
    const auto& milestone = milestones[size_t(i)];
    point.get<MilestonePointGui>()->show(milestone, std::min(float(milestone.target) / float(most), 1.f));
  });
  if (due < 0 || milestones[size_t(due)].rewards.empty()) return;
  m_Gift->show(milestones[size_t(due)].rewards.front());
  m_GiftAmount->setText(amountIn(*m_Gift));
}

std::string MilestoneGui::headline(int due) const {
  if (due >= 0) return translated("ID_MilestoneForYou");
  for (const auto& milestone : m_ShownGroup->milestones())
    if (!milestone.claimed)
      return translated(milestone.GetCrateReward() ? "ID_XMoreForACrate" : "ID_XMoreForAReward",
                        milestone.target - m_ShownGroup->tasksClaimed());
  return translated("ID_MilestonesReached");
}

void MilestoneGui::ConnectEvents() {
  hear<Events::AssignmentMilestoneProgressed>([this](auto&) {
    if (m_ShownGroup) show(*m_ShownGroup);
  });
}

void MilestoneGui::press() {
  if (m_ShownGroup->canClaimAMilestone()) (void)claim();
}
Task<> MilestoneGui::claim() {
  auto wait = Wait();
  Meta::AssignmentGroup& group = *m_ShownGroup;
  const auto rewards = co_await m_Assignments->ClaimMilestone(group);
  if (!rewards) co_return;
  PlaySound(m_ClaimSound);
  show(group);
  m_EventAggregator->Publish(Events::RewardsGranted{*rewards, ""});
}

}  // namespace QV::Gui
