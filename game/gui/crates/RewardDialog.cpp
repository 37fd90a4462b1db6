#include <list>

#include "engine/effects/Particles.h"
#include "engine/world/MeshImage.h"
#include "framework/core/SoundEntry.h"
#include "framework/core/SoundsManager.h"
#include "framework/gui/Window.h"
#include "framework/tables/TablesModule.h"
#include "game/crates/CrateNames.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/models/CrateImage.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/gui/widgets/RewardLook.h"
#include "game/requests/PurchaseServices.h"

namespace QV::Gui {

// What the player was given, one page after the other. A crate has a page of its own: it opens, and what was in it
// follows. It may come before that is known; then it stands and waits.
class RewardDialog : public GUIDialog, public Meta::IBlockDataRefresh {
 public:
  void Construct(TablesModule& tables, SoundsManager* sounds) { m_Tables = tables, m_SoundsManager = sounds; }

  void ShowFor(const Events::RewardsGranted& granted) {
    add(granted.rewards, granted.title, m_Pages.end());
    if (!m_Pages.empty()) ShowDialog();
  }
  void ShowFor(const Events::LootboxOpenedEvent& opened) {
    auto page = closedCrate(opened.lootboxId);
    if (page == m_Pages.end()) page = m_Pages.insert(page, {.crate = opened.lootboxId});
    if (opened.rewards) {
      page->isKnown = true;
      add(*opened.rewards, Meta::crateName(opened.lootboxId, *m_Localization), std::next(page));
      if (page == m_Pages.begin() && m_IsCrateStanding) openCrate();
    }
    ShowDialog();
  }

  void FirstInitialize() override {
    OnEvent<Events::LootboxOpeningFailed>()
        .Subscribe(this, [this](auto& failed) { forget(closedCrate(failed.lootboxId)); })
        .AddTo(lifeTimeDisposables);
  }
  void Initialize() override {
    if (m_Pages.empty()) return;
    const Page& page = m_Pages.front();
    const RewardLook& look = page.look;
    const Color color = RaritiesGui::GetUiColor(look.rarity);
    const bool isCrate = !page.crate.empty();
    m_Title->setText(isCrate                 ? Meta::crateName(page.crate, *m_Localization)
                     : look.occasion.empty() ? look.title
                                             : look.occasion);
    m_Kind->setText(look.title);
    m_Kind->object().setActive(!look.occasion.empty());
    m_Ribbon->setColor(color);
    m_Glow->setShadowColor(color.withAlpha(0.8f));
    m_Name->setText(look.name);
    m_Name->object().setActive(!look.name.empty());
    m_Crate->object().setActive(isCrate);
    if (isCrate) m_Crate->show(page.crate);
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
    constexpr double LEAST = 0.5;   // so that a hasty second tap takes no present away unseen
    constexpr double PATIENCE = 8;  // with a crate whose answer doesn't come
    const double since = Time::unscaledNow() - m_RevealedAt;
    if (m_Pages.empty() || since < LEAST) return;
    const bool isClosed = !m_Pages.front().crate.empty() && !m_Pages.front().isKnown;
    if (!isClosed || since > PATIENCE) forget(m_Pages.begin());
  }
  void OnBack() override { next(); }
  bool NeedBlockRefresh() const override { return true; }
  FIELDS(m_Rays, m_Glow, m_Thing, m_Crate, m_Hero, m_Model, m_Picture, m_Flash, m_Burst, m_Ribbon, m_Title, m_Kind,
         m_Name, m_Amount, m_RaritySounds, m_CrateAppearSound, m_CrateShakeOpenJumpSound)

 private:
  struct Page {
    RewardLook look;
    std::string crate;     // else it is a reward
    bool isKnown = false;  // what is in the crate
  };
  using Pages = std::list<Page>;

  // A crate among them comes by an event of its own.
  void add(const std::vector<Server::RewardDataRaw>& rewards, const std::string& occasion, Pages::iterator before) {
    for (const Server::RewardDataRaw& reward : rewards) {
      if (reward.type == Server::RewardType::Lootbox) continue;
      auto look = RewardLook::of(reward, m_Tables->tables(), *m_Localization);
      if (!look) continue;
      look->occasion = occasion;
      m_Pages.insert(before, {.look = *look});
    }
  }
  Pages::iterator closedCrate(const std::string& id) {
    return std::find_if(m_Pages.begin(), m_Pages.end(),
                        [&](const Page& page) { return page.crate == id && !page.isKnown; });
  }
  void forget(Pages::iterator page) {
    if (page == m_Pages.end()) return;
    const bool isSeen = page == m_Pages.begin();
    m_Pages.erase(page);
    if (!isSeen) return;
    if (m_Pages.empty()) return HideDialog();
    Initialize();
    reveal();
  }

  void reveal() {
    if (m_Pages.empty()) return;
    m_RevealedAt = Time::unscaledNow();
    m_IsCrateStanding = false;
    m_Reveal.kill();
    m_Flash->setAlpha(0);
    m_Thing->object().setLocalScale(Vector3::one());
    m_Thing->setAlpha(1);
    for (auto* text : {m_Title.get(), m_Name.get(), m_Amount.get()}) text->object().setLocalScale({0, 0, 1});
    m_Pages.front().crate.empty() ? revealReward() : revealCrate();
  }

  void revealCrate() {
    constexpr float STANDS = 0.6f;
    play(m_CrateAppearSound);
    m_Reveal = Sequence(this)
                   .insert(CrateImage::FALL, scaleTo(m_Title->object(), 1, 0.4f).ease(Ease::OutBack, 3))
                   .callAt(CrateImage::FALL + STANDS, [this] {
                     m_IsCrateStanding = true;
                     if (m_Pages.front().isKnown) openCrate();
                   });
    m_Reveal.unscaled();
  }
  void openCrate() {
    play(m_CrateShakeOpenJumpSound);
    m_Crate->open();
    m_Reveal.kill();
    m_Reveal =
        Sequence(this).insert(CrateImage::OPEN - 0.15f, fadeTo(*m_Flash, 1, 0.15f)).callAt(CrateImage::OPEN, [this] {
          forget(m_Pages.begin());
        });
    m_Reveal.unscaled();
  }

  void revealReward() {
    size_t rarity = size_t(std::clamp(m_Pages.front().look.rarity, 0, int(m_RaritySounds.size()) - 1));
    play(m_RaritySounds[rarity]);
    m_Thing->setAlpha(0);
    m_Thing->object().setLocalScale({4, 4, 1});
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
  void play(const SoundEntryBase* sound) {
    if (m_SoundsManager) m_SoundsManager->PlayMenuSound(sound, true, 3);
  }

  Pages m_Pages;  // the first one is seen
  bool m_IsCrateStanding = false;
  double m_RevealedAt = 0;
  Tween m_Turning;
  Sequence m_Reveal;

  Ref<TablesModule> m_Tables;
  Ref<SoundsManager> m_SoundsManager;
  Ref<Object> m_Rays;
  Ref<Group> m_Thing, m_Flash;
  Ref<CrateImage> m_Crate;
  Ref<HeroImage> m_Hero;
  Ref<MeshImage> m_Model;
  Ref<Image> m_Picture, m_Glow, m_Ribbon;
  Ref<Particles> m_Burst;
  Ref<Label> m_Title, m_Kind, m_Name, m_Amount;
  std::vector<Ref<SoundEntryBase>> m_RaritySounds;
  Ref<SoundEntryBase> m_CrateAppearSound, m_CrateShakeOpenJumpSound;
};
COMPONENT(RewardDialog)
OPERATION(RewardDialog, next)
OPENED_BY(RewardDialog, Events::RewardsGranted)
OPENED_BY(RewardDialog, Events::LootboxOpenedEvent)

}  // namespace QV::Gui
