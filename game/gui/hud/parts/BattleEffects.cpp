// What changes a whole match: two cards tell it at the beginning, and two signs remind of it.
#include "framework/gui/Window.h"
#include "framework/presets/GamePresets.h"
#include "game/gui/hud/parts/GameplayCard.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/progression/SeasonManager.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Gui {

class BattleEffectGui : public Component {
 public:
  void Construct(LocalizationModule& localization, Meta::SeasonManager* season) {
    m_Localization = &localization;
    m_SeasonManager = season;
  }
  void Initialize(BattleEffect effect) {
    object().setActive(effect != BattleEffect::None);
    if (effect == BattleEffect::None) return;
    const auto& look = DataPresets::preset<DataPresets::GameModifierPreset>(effect);
    m_Icon->setSprite(look.iconSprite);
    const auto own = m_SeasonManager ? m_SeasonManager->GetEffectGuiColor(effect) : std::nullopt;
    const Color color = own.value_or(*paletteColor("friend"));
    for (auto& element : m_ColoredElements) element->setColor(color.withAlpha(element->color().a));
    if (m_EffectName) m_EffectName->setText(m_Localization->Localize(look.nameLocalization));
    if (m_EffectDescription) m_EffectDescription->setText(m_Localization->Localize(look.descriptionLocalization));
  }
  FIELDS(m_Icon, m_ColoredElements, m_EffectName, m_EffectDescription)

 private:
  Ref<Image> m_Icon;
  std::vector<Ref<Graphic>> m_ColoredElements;
  OptionalRef<Label> m_EffectName, m_EffectDescription;
  Ref<LocalizationModule> m_Localization;
  Ref<Meta::SeasonManager> m_SeasonManager;
};
COMPONENT(BattleEffectGui)

// A match has both or none.
class BattleEffectsSimpleGui : public Component {
 public:
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &BattleEffectsSimpleGui::OnUpdateGame); }
  void OnUpdateGame(const Game::MatchView& match) {
    if (std::exchange(m_IsInitialized, true)) return;
    const RuntimeConfig& config = match.frame.Config();
    const bool isEmpty = config.effect1 == BattleEffect::None || config.effect2 == BattleEffect::None;
    m_Effect1->Initialize(isEmpty ? BattleEffect::None : config.effect1);
    m_Effect2->Initialize(isEmpty ? BattleEffect::None : config.effect2);
    if (!isEmpty) present();
  }
  FIELDS(m_Effect1, m_Effect2)

 protected:
  virtual void present() {}
  Ref<BattleEffectGui> m_Effect1, m_Effect2;

 private:
  bool m_IsInitialized = false;
};
COMPONENT(BattleEffectsSimpleGui)

// The cards stand beside the hero until the match has introduced itself, then they go where the signs are.
class GameModifiersIntro : public BattleEffectsSimpleGui {
 public:
  void onDisabled() override {
    m_Presenting.kill();
    for (auto* card : {m_Effect1.get(), m_Effect2.get()}) card->object().setActive(false);
  }
  FIELDS()

 private:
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
