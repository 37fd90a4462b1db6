#pragma once
#include "game/flow/events/RewardEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/CrateParticlesGui.h"
#include "game/gui/widgets/RewardGui.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"

namespace QV::Gui {

// A reward with its name and amount, for lists and single rewards. To add it, write in a .template file:
// `Prize reward-box`
//
// A tap opens the reward's details, or tells what a booster does, unless the caller of show() passes `pressed`, which
// is then called instead.
class RewardBoxGui : public GUIElement {
 public:
  // Shown: the reward as it is, whether the player has it or not. Offered: he gets the reward by another button, such
  // as the one with its price. Locked: he can't claim it yet. Claimable: he can claim it now.
  enum class State { Shown, Offered, Locked, Claimable, Claimed };
  NEEDS(m_LegendsManager, m_PlayerManager, m_Elements)
  void show(const Server::RewardDataRaw& reward) { show(reward, State::Shown); }
  void show(const Server::RewardDataRaw& reward, State state, std::function<void()> pressed = nullptr);
  // Tells how the player gets the crate, in the window that a tap opens.
  void tellOfCrate(std::string description, Events::CrateWay way);
  void Initialize() override;
  void ConnectEvents() override;
  void press();
  FIELDS(m_Title, m_Reward, m_Amount, m_Count, m_Claimable, m_Claimed, m_Sparkle)

 protected:
  virtual void paint(const RewardLook& look);
  State state() const { return m_State; }
  Ref<Label> m_Title, m_Amount, m_Count;
  Ref<RewardGui> m_Reward;

 private:
  bool isToCome() const { return m_State != State::Shown && m_State != State::Claimed; }

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  GUIReference<SpecialElementsOverlay> m_Elements;
  std::optional<Server::RewardDataRaw> m_Record;
  State m_State = State::Shown;
  std::function<void()> m_Pressed;
  std::string m_Description;
  std::optional<Events::CrateWay> m_Way;

  Ref<CrateParticlesGui> m_Sparkle;
  Ref<Object> m_Claimable, m_Claimed;
};

}  // namespace QV::Gui
