#pragma once
// Parts that show something of a clan. Their templates are emblem, division, clan-rank, clan-head and clan-level.

#include "game/social/clans/ClanManager.h"

namespace engine {
class Bar;
class Button;
class Image;
class Label;
}  // namespace engine

namespace QV::Meta {
struct ClanInLeaderboard;
}

namespace QV::Gui::Clan {
using Corvane::Core::LocalizationModule;

struct ClansGui {
  static std::string GetRankName(int rank, const LocalizationModule& localization, bool colored);
  static std::string GetEmblemString(int frame, int icon) { return std::to_string(frame) + "-" + std::to_string(icon); }
  static std::string plainName(std::string name);  // without "<", which would begin a tag in a text
  static bool TryGetEmblemFromString(std::string_view emblem, int& frame, int& icon);  // a part that can't be read is 0
  static std::string GetEmblemSprite(ClanEmblemIconPart part, int id);
  static std::string GetDivisionSprite(int division) { return "clan-division-" + std::to_string(division); }
  static std::string GetDivisionText(const LocalizationModule& localization, int division, bool divLong);
  static std::string GetPointsText(const LocalizationModule& localization, int points);
};

class ClanEmblemGui : public engine::Component {
 public:
  void Initialize(std::string_view ico);
  void Initialize(int frame, int icon);
  FIELDS(m_Frame, m_Icon)

 private:
  engine::Ref<engine::Image> m_Frame, m_Icon;
};

class ClanDivisionInfoGui : public engine::Component {
 public:
  void Initialize(int division);  // 0: the clan has none yet
};

// The rank of a member; whoever has none wears no tag.
class ClanRankGui : public engine::Component {
 public:
  NEEDS(m_Localization)
  void Initialize(int rank);

 private:
  engine::Ref<LocalizationModule> m_Localization;
};

// How far a clan is on its way to the next level.
class ClanLevelXpBarGui : public engine::Component {
 public:
  NEEDS(m_ClanManager)
  void Initialize(int level, int64_t xp);

 private:
  engine::Ref<Meta::ClanManager> m_ClanManager;
};

// A clan's emblem and name, and what else a template has room for.
class ClanRecordCoreGui : public engine::Component {
 public:
  NEEDS(m_Localization)
  void Initialize(const Meta::ClanDataRaw& clan);
  void Initialize(const Meta::ClanInLeaderboard& clan);
  FIELDS(m_Emblem, m_Flag, m_Name, m_Level, m_Members, m_Needs, m_Division, m_Way)

 private:
  void show(const std::string& name, const std::string& ico, int flag, int level, int members, int maxMembers);
  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<ClanEmblemGui> m_Emblem;
  engine::Ref<engine::Label> m_Name;
  engine::OptionalRef<engine::Object> m_Flag;
  // m_Needs: players of this level or higher join at once, without a request to the clan
  engine::OptionalRef<engine::Label> m_Level, m_Members, m_Needs;
  engine::OptionalRef<ClanDivisionInfoGui> m_Division;
  engine::OptionalRef<ClanLevelXpBarGui> m_Way;
};

}  // namespace QV::Gui::Clan
