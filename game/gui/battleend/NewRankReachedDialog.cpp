/*
 * Plays a timed celebration when the player reaches a higher rank. ShowFor() stores the event and
 * opens the dialog; Initialize() writes the texts, and onEnabled() starts celebrate(). That sets
 * the starting look through prepare() and then puts everything on one timeline, m_Feast: the old
 * badge leaves, the ranks are swapped unseen, the new badge grows amid two rings of light, and the
 * name and the button follow. The music is muted meanwhile, so every way out has to bring it back.
 */
#include "engine/core/Log.h"
#include "engine/effects/Particles.h"
#include "framework/device/SoundEntry.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "game/gui/widgets/RanksGui.h"
#include "game/gui/widgets/Score.h"
#include "game/progression/TrophyManager.h"

namespace QV::Gui {

// Shows the player's new rank: its badge takes the place of the old one. Once the dialog is open, the rank counts as
// shown.
class NewRankReachedDialog : public GUIDialog {
 public:
  NEEDS(m_TrophyManager)
  void ShowFor(const Events::RankReached& reached) {
    // Stored before the dialog opens, because Initialize() and celebrate() read both ranks from
    // it.
    m_Reached = reached;
    logInfo("#NewRankReachedDialog# Showing for promotion from " + std::to_string(reached.oldRank) + " to " +
            std::to_string(reached.newRank));
    ShowDialog();
    if (m_TrophyManager) m_TrophyManager->SetRankUpShown();
  }
  void FirstInitialize() override {
    // The resting places are read once, before any animation has moved the badge or the button.
    // Read later, they could be places in mid-flight.
    m_BadgeY = m_Badge->object().rect()->anchoredPosition().y;
    m_ContinueY = m_Continue->object().rect()->anchoredPosition().y;
  }
  void Initialize() override {
    m_Name->get<Label>()->setText(RanksGui::GetRankNameAndTier(m_Reached.newRank, *m_Localization));
    // The row with this number is switched on for the highest rank alone; without a trophy manager
    // the number is 0.
    const int champions = m_TrophyManager ? m_TrophyManager->GetChampionRankPlayersMax() : 0;
    m_Additional->object().setActive(isForChampion());
    m_Additional->get<Label>()->setText(translated("ID_TopX", NumberFormatting::Format(champions)));
  }
  void onEnabled() override {
    GUIDialog::onEnabled();
    celebrate();
  }
  void onDisabled() override {
    GUIDialog::onDisabled();
    // A dialog closed early never reaches the step that brings the music back, so it is done here
    // as well.
    m_Feast.kill();
    muteMusic(false);
  }
  FIELDS(m_Rank, m_Badge, m_Light, m_Inner, m_Outer, m_Name, m_Additional, m_Dots, m_Explosion, m_Continue)

 private:
  bool isForChampion() const { return m_Reached.newRank == RanksGui::MAX_RANK; }
  void muteMusic(bool mute) {
    if (m_SoundsManager) m_SoundsManager->MuteMusic(mute);
  }

  void prepare() {
    // The dialog opens in the old rank's colour; the rings take on the new one when the name
    // appears.
    const Color color = RanksGui::GetPreset(m_Reached.oldRank).uiColor;
    m_Rank->Initialize(m_Reached.oldRank);
    m_Continue->object().setActive(false);
    for (Ref<Group> part : {m_Inner, m_Outer}) part->get<Image>()->setColor(color);
    // Entries at time 0 set the starting values. They cover what celebrate() changes, so a second
    // showing doesn't begin with the end of the first.
    Score::begin({{0, *m_Badge, Score::Size, 1},
                  {0, *m_Badge, Score::Y, m_BadgeY},
                  {0, *m_Name, Score::Size, 0.001f},
                  {0, *m_Additional, Score::Size, 0.001f},
                  {0, *m_Continue, Score::Y, m_ContinueY - 600},
                  {0, *m_Light, Score::Alpha, 0},
                  {0, *m_Inner, Score::Alpha, 0},
                  {0, *m_Inner, Score::Size, 1.25f},
                  {0, *m_Outer, Score::Alpha, 0},
                  {0, *m_Outer, Score::Size, 1}});
  }

  // Within a group of ranks the old badge shrinks and the new one grows. If the new rank begins another group, the old
  // badge flies away. Times are hundredths of a second.
  void celebrate() {
    using enum Ease;
    // The old badge leaves from 39 to 84, so it is out of sight when the swap comes at 92, and the
    // new one grows from 97.
    constexpr float LEAVES = 39, SWAP = 92, GROWS = 97, NAMED = 122;
    const bool isNewGroup = RanksGui::IsRankNewRankGroup(m_Reached.newRank);
    const Color color = RanksGui::GetPreset(m_Reached.newRank).uiColor;
    prepare();
    muteMusic(true);
    PlaySound(SoundEntryBase::named(isNewGroup ? "NewRankReachedDialog.NewRankSound"
                                               : "NewRankReachedDialog.BetweenTiersSound"));
    // 100 steps a second make the times below hundredths. Tweens such as scaleTo() and colorTo()
    // still take their length in seconds.
    m_Feast.start(*this, 100);
    if (isNewGroup) m_Feast.add({{LEAVES, *m_Badge, Score::Y, m_BadgeY + 1700, 45, InBack}});
    else m_Feast.add({{LEAVES, *m_Badge, Score::Size, 0.001f, 45, InBack}});
    m_Feast.at(SWAP, [this, isNewGroup, color] {
      m_Rank->Initialize(m_Reached.newRank);
      m_Light->get<Image>()->setShadowColor(color);
      // The two ways out leave the badge in different states: flown off it is 1700 too high at
      // full size, shrunk it is tiny but in place. Setting both size and place lets the new badge
      // grow from the same start.
      Score::begin({{0, *m_Badge, Score::Size, 0.001f}, {0, *m_Badge, Score::Y, m_BadgeY}});
      m_Dots->setColor(color);
      m_Dots->play();
      const int group = int(RanksGui::RankGroupFromRankInt(m_Reached.newRank));
      // Higher groups get a bigger explosion: group 3 gives 1 + 0.36 = 1.36. The size is set
      // before it plays, which happens just for a new group.
      m_Explosion->object().setLocalScale(Vector3::one() * (1 + 0.12f * float(group)));
      if (isNewGroup) m_Explosion->play();
    });
    m_Feast.add(GROWS, scaleTo(m_Badge->object(), 1, 0.36f).ease(OutBack, 3));
    // Each ring brightens and fades while it widens: the outer from 97 to 161, the inner 10 later,
    // from 107 to 171.
    m_Feast.add({{GROWS, *m_Light, Score::Alpha, 0.8f, 30},
                 {GROWS, *m_Outer, Score::Alpha, 0.28f, 32},
                 {GROWS + 32, *m_Outer, Score::Alpha, 0, 32},
                 {GROWS, *m_Outer, Score::Size, 3.25f, 64},
                 {GROWS + 10, *m_Inner, Score::Alpha, 0.2f, 32},
                 {GROWS + 42, *m_Inner, Score::Alpha, 0, 32},
                 {GROWS + 10, *m_Inner, Score::Size, 5, 64},
                 {NAMED, *m_Name, Score::Size, 1, 25, OutBack}});
    for (Ref<Group> part : {m_Inner, m_Outer}) m_Feast.add(NAMED, colorTo(*part->get<Image>(), color, 0.7f));
    // The name is done at 147. For the highest rank the additional row takes another 25, so the
    // button comes at 172.
    float end = NAMED + 25;
    if (isForChampion()) {
      m_Feast.add({{end, *m_Additional, Score::Size, 1, 25, OutBack}});
      end += 25;
    }
    // Until now the button is switched off, so the player can't press it before the new rank has
    // been named.
    m_Feast.at(end, [this] { m_Continue->object().setActive(true); });
    m_Feast.add({{end, *m_Continue, Score::Y, m_ContinueY, 30, OutBack}});
    // The music returns 1.4 seconds after the button starts to rise, at 287 or, for the highest
    // rank, at 312.
    m_Feast.at(end + 140, [this] { muteMusic(false); });
  }

  Events::RankReached m_Reached{};
  float m_BadgeY = 0, m_ContinueY = 0;
  Ref<RankGui> m_Rank;
  Ref<Group> m_Badge, m_Light, m_Inner, m_Outer, m_Name, m_Additional, m_Continue;
  Ref<Particles> m_Dots, m_Explosion;
  OptionalRef<Meta::TrophyManager> m_TrophyManager;
  Score m_Feast;
};
COMPONENT(NewRankReachedDialog)
OPENED_BY(NewRankReachedDialog, Events::RankReached)

}  // namespace QV::Gui
