/*
 * Turns a clan's raw values into texts, sprite names and small widgets. ClansGui holds the
 * conversions without any state, and the components call them to fill their own image and label.
 * ClanRecordCoreGui joins the parts to one record: both of its Initialize methods go through show,
 * and the one for full clan data adds division, progress and entry level.
 */
#include "game/gui/widgets/ClanParts.h"

#include <charconv>

#include "engine/core/Log.h"
#include "engine/interface/Image.h"
#include "framework/gui/WindowKit.h"
#include "framework/presets/ColorPreset.h"
#include "game/gui/widgets/PlayerIdentity.h"
#include "game/social/clans/ClanWarManager.h"

namespace QV::Gui::Clan {

COMPONENT(ClanEmblemGui)
COMPONENT(ClanDivisionInfoGui)
COMPONENT(ClanRankGui)
COMPONENT(ClanLevelXpBarGui)
COMPONENT(ClanRecordCoreGui)

std::string ClansGui::GetRankName(int rank, const LocalizationModule& localization, bool colored) {
  // Indexed by rank, so the order matters. A rank outside the list takes the nearest end: -1 reads
  // as member, 7 as leader.
  static constexpr const char* CLAN_RANKS[] = {"ID_ClanRankMember", "ID_ClanRankOfficer", "ID_ClanRankDeputy",
                                               "ID_ClanRankLeader"};
  const std::string name = localization.Localize(CLAN_RANKS[std::clamp(rank, 0, int(std::size(CLAN_RANKS)) - 1)]);
  if (!colored) return name;
  return Graphic::ColorPreset::ColorText(name, Graphic::ColorPreset::get().GetClanRankColor(rank));
}

std::string ClansGui::plainName(std::string name) {
  // "<b>Fox" becomes "b>Fox": the rest stays readable but no longer starts a tag.
  std::erase(name, '<');
  return name;
}

// "3-12" gives frame 3 and icon 12. "3-x" fails but keeps frame 3, while "x-12" and "1-2-3" leave
// both at 0.
bool ClansGui::TryGetEmblemFromString(std::string_view emblem, int& frame, int& icon) {
  frame = icon = 0;
  const char* end = emblem.data() + emblem.size();
  const size_t dash = emblem.find('-');
  const bool hasTwoParts = dash != emblem.npos && emblem.find('-', dash + 1) == emblem.npos;
  const auto isRead = [](const char* from, const char* to, int& number) {
    int read = 0;
    const auto [rest, error] = std::from_chars(from, to, read);
    // The whole part must be a number, so "3a" is refused although from_chars reads the 3.
    if (error != std::errc() || rest != to) return false;
    number = read;
    return true;
  };
  if (hasTwoParts && isRead(emblem.data(), emblem.data() + dash, frame) && isRead(emblem.data() + dash + 1, end, icon))
    return true;
  logError("#Clans# Reading emblem " + std::string(emblem) + " unsuccessful");
  return false;
}

std::string ClansGui::GetEmblemSprite(ClanEmblemIconPart part, int id) {
  return (part == ClanEmblemIconPart::Frame ? "clan-frame-" : "clan-icon-") + std::to_string(id);
}
std::string ClansGui::GetDivisionText(const LocalizationModule& localization, int division, bool divLong) {
  return localization.LocalizeFormat(divLong ? "ID_DivisionRomanX" : "ID_DivRomanX",
                                     NumberFormatting::FormatRoman(division));
}

std::string ClansGui::GetPointsText(const LocalizationModule& localization, int points) {
  // Only 1 takes the singular; 0 goes with the other numbers.
  return points == 1 ? localization.Localize("ID_1Point")
                     : localization.LocalizeFormat("ID_XPoints", NumberFormatting::Format(points));
}

void ClanEmblemGui::Initialize(std::string_view ico) {
  int frame, icon;
  // The result isn't needed: whatever couldn't be read is 0, and the emblem is drawn with that.
  ClansGui::TryGetEmblemFromString(ico, frame, icon);
  Initialize(frame, icon);
}
void ClanEmblemGui::Initialize(int frame, int icon) {
  // The frame may be newer than this program.
  if (!m_Frame->setSprite(ClansGui::GetEmblemSprite(ClanEmblemIconPart::Frame, frame)))
    m_Frame->setSprite(ClansGui::GetEmblemSprite(ClanEmblemIconPart::Frame, 0));
  m_Icon->setSprite(ClansGui::GetEmblemSprite(ClanEmblemIconPart::Icon, icon));
}

void ClanDivisionInfoGui::Initialize(int division) {
  // The sprite is looked up only for a division above 0, and the badge also hides if there is no
  // picture for that division.
  object().setActive(division > 0 && get<Image>()->setSprite(ClansGui::GetDivisionSprite(division)));
  get<Label>()->setText(NumberFormatting::FormatRoman(division));
}

void ClanRankGui::Initialize(int rank) {
  constexpr const char* RARITIES[] = {"common", "rare", "epic", "legendary"};  // colours whose order players know
  object().setActive(rank > Meta::ClanManager::RANK_MEMBER);
  get<Label>()->setText(ClansGui::GetRankName(rank, *m_Localization, false));
  // The clamp keeps the index within the colours only as long as RANK_LEADER is at most 3.
  get<Image>()->setColor(*paletteColor(RARITIES[std::clamp(rank, 0, Meta::ClanManager::RANK_LEADER)]));
}

void ClanLevelXpBarGui::Initialize(int level, int64_t xp) {
  const std::vector<ClanLevelsRow>& levels = m_ClanManager->clanLevelsCfg().rows;
  // Levels count from 1 and rows from 0, so row `level` belongs to the next level. An Xp of -1
  // there means that no further level can be reached, and the bar is shown full, as it is for a
  // level outside the table.
  const bool hasNext = level > 0 && size_t(level) < levels.size() && levels[size_t(level)].Xp != -1;
  if (!hasNext) return get<Bar>()->setAmount(1);
  const int64_t from = levels[size_t(level) - 1].Xp, to = levels[size_t(level)].Xp;
  // From 1000 to 3000, an xp of 1500 fills a quarter: 500 / 2000. The lower limit of 1 prevents a
  // division by zero when two levels have the same Xp.
  get<Bar>()->setAmount(std::clamp(float(xp - from) / float(std::max<int64_t>(to - from, 1)), 0.f, 1.f));
}

// Emblem and name must be in each template; the other parts are filled only where the template has
// them.
void ClanRecordCoreGui::show(const std::string& name, const std::string& ico, int flag, int level, int members,
                             int maxMembers) {
  m_Emblem->Initialize(ico);
  m_Name->setText(name);
  if (m_Flag) m_Flag->get<FlagGui>()->Initialize(flag);
  if (m_Level) m_Level->setText(NumberFormatting::Format(level));
  if (m_Members)
    m_Members->setText(m_Localization->LocalizeFormat("ID_XSlashYNumbers", NumberFormatting::Format(members),
                                                      NumberFormatting::Format(maxMembers)));
}
void ClanRecordCoreGui::Initialize(const Meta::ClanDataRaw& clan) {
  show(clan.name, clan.ico, clan.flag, clan.level, clan.memberCount, clan.maxMembers);
  if (m_Division) m_Division->Initialize(clan.division);
  if (m_Way) m_Way->Initialize(clan.level, clan.xp);
  if (!m_Needs) return;
  // A threshold of 1 or less keeps nobody out, so no level is shown for it.
  m_Needs->object().setActive(clan.autoJoin && clan.autoJoinThreshold > 1);
  m_Needs->setText(m_Localization->LocalizeFormat("ID_LevelX", clan.autoJoinThreshold));
}
void ClanRecordCoreGui::Initialize(const Meta::ClanInLeaderboard& clan) {
  show(clan.name, clan.ico, clan.flag, clan.level, clan.memberCount, clan.maxMembers);
}

}  // namespace QV::Gui::Clan
