#include "engine/effects/Particles.h"
#include "framework/core/SoundEntry.h"
#include "framework/gui/Window.h"
#include "game/gui/widgets/RanksGui.h"
#include "game/progression/TrophyManager.h"

namespace QV::Gui {

// From the old badge to the new one. Whoever opens it has told the player, and it is marked so.
class NewRankReachedDialog : public GUIDialog {
 public:
  void Construct(Meta::TrophyManager* trophies) { m_TrophyManager = trophies; }
  void ShowFor(const Events::RankReached& reached) {
    m_Reached = reached;
    ShowDialog();
    if (m_TrophyManager) m_TrophyManager->SetRankUpShown();
  }
  void Initialize() override {
    show(m_Reached.oldRank);
    m_Name->setText(RanksGui::GetRankNameAndTier(m_Reached.newRank, *m_Localization));
  }
  void onEnabled() override {
    GUIDialog::onEnabled();
    animate();
  }
  void onDisabled() override {
    GUIDialog::onDisabled();
    m_Sequence.kill();
  }
  FIELDS(m_Badge, m_Glow, m_Name, m_Burst, m_Continue)

 private:
  void show(int rank) {
    const auto& look = RanksGui::GetPreset(rank);
    m_Badge->setSprite(look.iconSprite);
    m_Glow->setShadowColor(look.uiColor.withAlpha(0.7f));
  }

  // Within a group the badge only changes; into a new one it leaves for good.
  void animate() {
    const bool isNewGroup = RanksGui::IsRankNewRankGroup(m_Reached.newRank);
    PlaySound(SoundEntryBase::named(isNewGroup ? "NewRankReachedDialog.NewRankSound"
                                               : "NewRankReachedDialog.BetweenTiersSound"));
    Object &badge = m_Badge->object(), &name = m_Name->object();
    Rect& rect = *badge.rect();
    const Vector2 rest = rect.anchoredPosition();
    badge.setLocalScale(Vector3::one());
    name.setLocalScale(Vector3::one() * 0.001f);
    m_Continue->setLocalScale(Vector3::one() * 0.001f);
    m_Sequence = Sequence(this).wait(0.4f);
    if (isNewGroup) m_Sequence.append(anchorTo(rect, rest + Vector2{0, 1600}, 0.45f).ease(Ease::InBack));
    else m_Sequence.append(scaleTo(badge, 0.001f, 0.45f).ease(Ease::InBack));
    m_Sequence.call([this, &badge, &rect, rest] {
      show(m_Reached.newRank);
      rect.setAnchoredPosition(rest);
      badge.setLocalScale(Vector3::one() * 0.001f);
      m_Burst->play();
    });
    m_Sequence.append(scaleTo(badge, 1, 0.36f).ease(Ease::OutBack, 3));
    m_Sequence.append(scaleTo(name, 1, 0.25f).ease(Ease::OutBack));
    m_Sequence.append(scaleTo(*m_Continue, 1, 0.3f).ease(Ease::OutBack));
    m_Sequence.unscaled();
  }

  Events::RankReached m_Reached{};
  Ref<Image> m_Badge, m_Glow;
  Ref<Label> m_Name;
  Ref<Particles> m_Burst;
  Ref<Object> m_Continue;
  Ref<Meta::TrophyManager> m_TrophyManager;
  Sequence m_Sequence;
};
COMPONENT(NewRankReachedDialog)
OPENED_BY(NewRankReachedDialog, Events::RankReached)

}  // namespace QV::Gui
