#include "engine/core/Random.h"
#include "engine/world/MeshImage.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "framework/presets/GamePresets.h"
#include "game/flow/events/IMatchRoom.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/BattleEffectGui.h"
#include "game/heroes/LegendsManager.h"
#include "simulation/enums/BattleEffect.h"

namespace QV::Gui {

// A drum with all sorts of effects runs until it stops at the one that was drawn. If that is a hero who hunts
// everybody, the hero himself is shown.
class BattleEffectAnimatedLotteryGui : public BattleEffectGui {
 public:
  NEEDS(m_PlayerManager, m_LegendsManager, m_Room, m_SoundsManager)

  void Initialize(BattleEffect effect) override {
    BattleEffectGui::Initialize(effect);
    if (effect == BattleEffect::None) return;
    const bool hasBoss = effect == BattleEffect::HeroBosses;
    m_Boss->setActive(hasBoss);
    if (hasBoss) {
      const HeroBossDef boss = m_Room->GetHeroBossHero(false);
      const auto& hero = m_LegendsManager->GetLegend({boss.ability, boss.skinIndex});
      m_Face->setMesh(hero.skinName());
      nameBoss(hero.name());
    }
    spin();
  }
  void onDisabled() override { m_Spinning.kill(); }
  FIELDS(m_Drum, m_Slots, m_Result, m_Texts, m_Boss, m_Face, m_AnimationDelay, m_EffectLockSound)

 private:
  void spin() {
    constexpr float RUNS = 0.8f, LOCKS = 1, FADE = 0.35f;
    constexpr int NEWCOMER = 1;
    for (auto& slot : m_Slots) {
      const auto effect = BattleEffect(Random::between(1, memberCount<BattleEffect>()));
      slot->setSprite(DataPresets::preset<DataPresets::GameModifierPreset>(effect).iconSprite);
    }
    const float start = -m_Drum->size().y * float(m_Slots.size()), lock = m_AnimationDelay + LOCKS;
    m_Drum->setAnchoredPosition({0, start});
    m_Result->setAlpha(0);
    m_Texts->setAlpha(0);
    const bool isNewcomer = m_PlayerManager->data.totalPlayedBattles() <= NEWCOMER;
    m_Spinning = Sequence(this);
    m_Spinning.insert(0, anchorYTo(*m_Drum, 0, m_AnimationDelay + RUNS).ease(Ease::OutQuad));
    m_Spinning.callAt(lock, [this, isNewcomer] {
      if (!isNewcomer) m_SoundsManager->PlayMenuSound(m_EffectLockSound, true, SoundLayers::GUI_INFO_LAYER);
    });
    m_Spinning.insert(lock, fadeTo(*m_Result, 1, FADE)).insert(lock + 0.4f, fadeTo(*m_Texts, 1, FADE));
    m_Spinning.unscaled();
    if (isNewcomer) m_Spinning.complete();
  }

  Ref<Rect> m_Drum;
  std::vector<Ref<Image>> m_Slots;
  Ref<Group> m_Result;  // comes when the drum stops
  Ref<Group> m_Texts;   // the effect's name and description
  Ref<Object> m_Boss;
  Ref<MeshImage> m_Face;
  float m_AnimationDelay = 0;  // seconds that this drum runs longer than that of the first effect
  Ref<SoundEntryBase> m_EffectLockSound;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<IMatchRoom> m_Room;
  Ref<SoundsManager> m_SoundsManager;
  Sequence m_Spinning;
};
COMPONENT(BattleEffectAnimatedLotteryGui)

}  // namespace QV::Gui
