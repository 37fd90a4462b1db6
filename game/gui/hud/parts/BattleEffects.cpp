// The two battle effects of a match: two cards introduce them at the beginning, and two small signs stay on the screen.
#include "framework/content/tables/HeroTables.h"
#include "framework/gui/WindowKit.h"
#include "game/gui/hud/parts/GameplayCard.h"
#include "game/gui/widgets/BattleEffectGui.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Gui {

// Shows both effects of the match; a match has two or none.
class BattleEffectsSimpleGui : public Component {
 public:
  NEEDS(m_Localization)
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &BattleEffectsSimpleGui::OnUpdateGame); }
  void OnUpdateGame(const Game::MatchView& match) {
    if (std::exchange(m_IsInitialized, true)) return;
    const RuntimeConfig& config = match.frame.Config();
    const bool isEmpty = !isDue(match) || config.effect1 == BattleEffect::None || config.effect2 == BattleEffect::None;
    m_Effect1->Initialize(isEmpty ? BattleEffect::None : config.effect1);
    m_Effect2->Initialize(isEmpty ? BattleEffect::None : config.effect2);
    const auto boss = nameOf(HeroName(config.heroBossData.playerAbility));
    for (auto& card : {m_Effect1, m_Effect2}) card->nameBoss(m_Localization->Localize("ID_BOT_" + std::string(boss)));
    if (!isEmpty) present();
  }
  void onDisabled() override { m_IsInitialized = false; }  // closing a screen empties its texts: they are filled anew
  FIELDS(m_Effect1, m_Effect2)

 protected:
  virtual bool isDue(const Game::MatchView&) const { return true; }
  virtual void present() {}
  Ref<BattleEffectGui> m_Effect1, m_Effect2;

 private:
  Ref<LocalizationModule> m_Localization;
  bool m_IsInitialized = false;
};
COMPONENT(BattleEffectsSimpleGui)

// Introduces the match's two battle effects by cards. They stand beside the hero until the card of the mode has gone.
// Then they fly to where the small signs are.
class GameModifiersIntro : public BattleEffectsSimpleGui {
 public:
  void onDisabled() override {
    m_Presenting.kill();
    for (auto* card : {m_Effect1.get(), m_Effect2.get()}) card->object().setActive(false);
  }
  FIELDS()

 private:
  // A player who returns to a match that already runs doesn't see the cards again.
  bool isDue(const Game::MatchView& match) const override { return match.game.initialTick() == 0; }
  void present() override {
    constexpr float POP = 0.3f, FLY = 0.65f, APART = 0.25f;
    const Vector2 signs{430, 260};
    m_Presenting = Sequence(this);
    float leaves = GameplayCard::LENGTH;
    for (auto* card : {m_Effect1.get(), m_Effect2.get()}) {
      Object& object = card->object();
      object.setLocalScale(Vector3::one() * 0.001f);
      m_Presenting.insert(POP, scaleTo(object, 1, POP).ease(Ease::OutBack));
      m_Presenting.insert(leaves, anchorTo(*object.rect(), signs, FLY).ease(Ease::InQuad));
      m_Presenting.insert(leaves, scaleTo(object, 0.2f, FLY).ease(Ease::InQuad));
      m_Presenting.callAt(leaves + FLY, [&object] { object.setActive(false); });
      leaves += APART;
    }
  }
  Sequence m_Presenting;
};
COMPONENT(GameModifiersIntro)

}  // namespace QV::Gui
