/*
 * Shows the hero's scraps and sends the crafting command when pressed. Each update derives the
 * count, the cooldown's fill and the button's availability from the match; setAvailable() then
 * starts or stops the pulse. Without a living entity that has an owner, or where crafting is off,
 * hide() resets all of it.
 */
#include "engine/core/ComponentClass.h"
#include "engine/core/Tween.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "framework/device/PlayerInput.h"
#include "framework/device/SoundsManager.h"
#include "framework/texts/NumberFormatting.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/hub/Units.h"
#include "game/match/input/LocalInput.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Gui {

using namespace engine;

// The button that makes a gadget out of scraps. It shows how many scraps the hero has, and pulses once they are enough.
class CraftButton : public Component {
 public:
  NEEDS(m_LocalInput, m_SoundsManager)
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &CraftButton::OnUpdateGame); }
  void onCreated() override {
    m_Button->ButtonPressed.add(this, [this] {
      // Nothing is checked here, as setAvailable() enables the button only when crafting is
      // possible.
      m_LocalInput->SendAbilityCommand(PlayerAbilityManager::CRAFTING, true);
      if (m_SoundsManager) m_SoundsManager->PlayMenuSound(m_UseSound, false, SoundLayers::GUI_INFO_LAYER);
    });
  }
  void onEnabled() override { hide(); }
  void onDisabled() override { hide(); }

  void OnUpdateGame(const Game::MatchView& match) {
    const Frame& f = match.frame;
    const auto* live = match.get<LiveData>();
    if (!live || !live->myOwner.valid() || !f.Config().CanCraft()) return hide();
    const PlayerHolder& holder = f.Global().playerHolders[live->myOwner];
    // Frames still to wait. If crafting is allowed from frame 500, this is 3 at 497 and 0 at 500,
    // which still counts as waiting; the button works from 501.
    const int wait = holder.allowCrafingFrame - f.Number;
    const bool hasEnough = holder.scraps >= f.Config().GetScrapsToCrafting(match.verified, live->myOwner);
    // The fill needs wait >= 0 and the pulse wait < 0, so they don't appear together.
    m_Fill->object().setActive(hasEnough && wait >= 0);
    m_Fill->setAmount(Game::partOf(f.DeltaTime() * wait, f.Config().craftingCooldown));
    if (std::exchange(m_ShowedCount, holder.scraps) != holder.scraps) show(holder.scraps);
    m_BG->setAlpha(hasEnough ? 1 : 0.3f);
    m_Look->setActive(true);
    // For another player's hero the count is shown, but the button can't be pressed.
    setAvailable(match.isLocal && wait < 0 && hasEnough);
  }
  FIELDS(m_Button, m_Look, m_BG, m_CountText, m_Fill, m_Frame, m_UseSound)

 private:
  void hide() {
    // No real count is -1, so the next update writes the text again even if the scraps are the
    // same.
    m_ShowedCount = -1;
    m_Look->setActive(false);
    setAvailable(false);
  }
  void show(int scraps) { m_CountText->setText(Corvane::Core::NumberFormatting::Format(scraps)); }

  void setAvailable(bool isAvailable) {
    m_Button->setEnabled(isAvailable);
    m_Frame->object().setActive(isAvailable);
    // Updates call this repeatedly; without the check the pulse would start over each time and
    // never get beyond its beginning.
    if (std::exchange(m_IsAvailable, isAvailable) == isAvailable) return;
    m_Pulse.kill();
    // A killed pulse leaves the frame enlarged and half faded, so both are reset before the next
    // one.
    m_Frame->object().setLocalScale(Vector3::one());
    m_Frame->setAlpha(1);
    if (!isAvailable) return;
    // Repeats without end until setAvailable(false) kills it.
    m_Pulse = Sequence(this).append(scaleTo(m_Frame->object(), 1.6f, 1)).join(fadeTo(*m_Frame, 0, 1)).loops(-1);
  }

  Ref<Game::LocalInput> m_LocalInput;
  OptionalRef<Corvane::Core::SoundsManager> m_SoundsManager;
  Ref<Corvane::Core::PlayerInput::ButtonInGame> m_Button;
  Ref<Object> m_Look;
  Ref<Image> m_BG, m_Fill, m_Frame;
  Ref<Label> m_CountText;
  OptionalRef<Corvane::Core::SoundEntryBase> m_UseSound;
  Tween m_Pulse;
  int m_ShowedCount = -1;
  bool m_IsAvailable = false;
};

COMPONENT(CraftButton)

}  // namespace QV::Gui
