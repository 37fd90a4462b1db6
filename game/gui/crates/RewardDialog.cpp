#include <deque>

#include "engine/effects/Particles.h"
#include "engine/world/MeshImage.h"
#include "framework/core/SoundEntry.h"
#include "framework/core/SoundsManager.h"
#include "framework/gui/Window.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/gui/widgets/RewardLook.h"

namespace QV::Gui {

class RewardDialog : public GUIDialog, public Meta::IBlockDataRefresh {
 public:
  void Construct(TablesModule& tables, SoundsManager* sounds) { m_Tables = tables, m_SoundsManager = sounds; }

  void ShowFor(const Events::RewardsGranted& granted) {
    for (const Server::RewardDataRaw& reward : granted.rewards) {
      auto look = RewardLook::of(reward, m_Tables->tables(), *m_Localization);
      if (!look) continue;
      look->occasion = granted.title;
      m_Waiting.push_back(*look);
    }
    if (!m_Waiting.empty()) ShowDialog();
  }

  void Initialize() override {
    if (m_Waiting.empty()) return;
    const RewardLook& look = m_Waiting.front();
    Color color = RaritiesGui::GetUiColor(look.rarity);
    m_Title->setText(look.occasion.empty() ? look.title : look.occasion);
    m_Kind->setText(look.title);
    m_Kind->object().setActive(!look.occasion.empty());
    m_Ribbon->setColor(color);
    m_Glow->setShadowColor(color.withAlpha(0.8f));
    m_Name->setText(look.name);
    m_Name->object().setActive(!look.name.empty());
    m_Hero->object().setActive(look.hero.has_value());
    if (look.hero) m_Hero->show(*look.hero);
    m_Model->object().setActive(!look.mesh.empty());
    if (!look.mesh.empty()) m_Model->setMesh(look.mesh);
    m_Picture->object().setActive(!look.sprite.empty());
    if (!look.sprite.empty()) m_Picture->setSprite(look.sprite);
    m_Amount->object().setActive(look.amount > 0);
    m_Amount->setText("×" + NumberFormatting::Format(look.amount));
  }
  void onEnabled() override {
    GUIDialog::onEnabled();
    m_Turning = turnBy(*m_Rays, {0, 0, 360}, 50).ease(Ease::Linear).loops(-1).unscaled();
    reveal();
  }
  void onDisabled() override {
    m_Turning.kill();
    m_Reveal.kill();
    GUIDialog::onDisabled();
  }

  void next() {
    constexpr double LEAST = 0.5;  // so that a hasty second tap takes no present away unseen
    if (Time::unscaledNow() - m_RevealedAt < LEAST || m_Waiting.empty()) return;
    m_Waiting.pop_front();
    if (m_Waiting.empty()) return HideDialog();
    Initialize();
    reveal();
  }
  void OnBack() override { next(); }
  bool NeedBlockRefresh() const override { return true; }
  FIELDS(m_Rays, m_Glow, m_Thing, m_Hero, m_Model, m_Picture, m_Flash, m_Burst, m_Ribbon, m_Title, m_Kind, m_Name,
         m_Amount, m_RaritySounds)

 private:
  void reveal() {
    if (m_Waiting.empty()) return;
    m_RevealedAt = Time::unscaledNow();
    size_t rarity = size_t(std::clamp(m_Waiting.front().rarity, 0, int(m_RaritySounds.size()) - 1));
    if (m_SoundsManager) m_SoundsManager->PlayMenuSound(m_RaritySounds[rarity], true, 3);
    m_Reveal.kill();
    m_Thing->setAlpha(0);
    m_Flash->setAlpha(0);
    m_Thing->object().setLocalScale({4, 4, 1});
    for (auto* text : {m_Title.get(), m_Name.get(), m_Amount.get()}) text->object().setLocalScale({0, 0, 1});
    m_Reveal = Sequence(this)
                   .insert(0.15f, scaleTo(m_Thing->object(), 1, 0.4f).ease(Ease::InQuad))
                   .insert(0.15f, fadeTo(*m_Thing, 1, 0.25f))
                   .insert(0.25f, scaleTo(m_Title->object(), 1, 0.4f).ease(Ease::OutBack, 3))
                   .insert(0.5f, fadeTo(*m_Flash, 1, 0.06f))
                   .callAt(0.55f, [this] { land(); })
                   .insert(0.58f, fadeTo(*m_Flash, 0, 0.35f))
                   .insert(0.7f, scaleTo(m_Name->object(), 1, 0.35f).ease(Ease::OutBack, 3))
                   .insert(0.85f, scaleTo(m_Amount->object(), 1, 0.35f).ease(Ease::OutBack, 3));
    m_Reveal.unscaled();
  }
  void land() {
    m_Burst->play();
    m_Hero->cheer();
  }

  std::deque<RewardLook> m_Waiting;  // the first one is seen
  Ref<TablesModule> m_Tables;
  Ref<SoundsManager> m_SoundsManager;
  Ref<Object> m_Rays;
  Ref<Group> m_Thing, m_Flash;
  Ref<HeroImage> m_Hero;
  Ref<MeshImage> m_Model;
  Ref<Image> m_Picture, m_Glow, m_Ribbon;
  Ref<Particles> m_Burst;
  Ref<Label> m_Title, m_Kind, m_Name, m_Amount;
  std::vector<Ref<SoundEntryBase>> m_RaritySounds;
  Tween m_Turning;
  Sequence m_Reveal;
  double m_RevealedAt = 0;
};
COMPONENT(RewardDialog)
OPERATION(RewardDialog, next)
OPENED_BY(RewardDialog, Events::RewardsGranted)

}  // namespace QV::Gui
