/*
 * Turns the gear tables into what the simulation reads, and writes the gear of players and bots
 * into a RuntimePlayer. CreateGameConfig puts stats, skills and pieces into lists that refer to
 * each other by index. A piece's number is its row in waDefinition plus 1, so that 0 means an
 * empty slot; the config and both Fill methods must keep to this together. For a bot, levels and
 * qualities are drawn separately from the match's totals, then paired slot by slot.
 */
#include "game/gear/match/GearInMatch.h"

#include "framework/content/config/ContentLog.h"
#include "framework/content/tables/ProgressTables.h"

static constexpr int SLOTS = memberCount<WeaponAttachmentSlot>();
static constexpr int BEST_QUALITY = int(GEAR_QUALITIES) - 1;

// A skill's key names the kind of the skill. If it contains several of these names, the last one in the list counts.
static SkillType skillTypeOf(std::string_view key) {
  // The hyphens are part of each name: without them, "hp" would also be found in "-abilityhp-".
  static constexpr std::pair<std::string_view, SkillType> KINDS[] = {
      {"-hp-", SkillType::SkillHp},
      {"-dmg-", SkillType::SkillDmg},
      {"-mov-", SkillType::SkillSpeed},
      {"-firerate-", SkillType::SkillFireRate},
      {"-reload-", SkillType::SkillReload},
      {"-mag-", SkillType::SkillMagazine},
      {"-range-", SkillType::SkillRange},
      {"-accuracy-", SkillType::SkillAccuracy},
      {"-grenadeboost-", SkillType::SkillGrenadeBoost},
      {"-spiderlingboost-", SkillType::SkillSpiderlingBoost},
      {"-turretboost-", SkillType::SkillTurretBoost},
      {"-trapsboost-", SkillType::SkillTrapsBoost},
      {"-stationsboost-", SkillType::SkillStationsBoost},
      {"-healingboost-", SkillType::SkillStationsBoost},
      {"-dropgrenade-", SkillType::SkillGrenadeSpawn},
      {"-dropspiderling-", SkillType::SkillSpiderlingSpawn},
      {"-dropturret-", SkillType::SkillTurretSpawn},
      {"-droptraps-", SkillType::SkillTrapsSpawn},
      {"-dropstations-", SkillType::SkillStationsSpawn},
      {"-drophealing-", SkillType::SkillHealingSpawn},
      {"-qualitygrenade-", SkillType::SkillQualityGrenade},
      {"-qualityspiderling-", SkillType::SkillQualitySpiderling},
      {"-qualityturret-", SkillType::SkillQualityTurret},
      {"-qualitytraps-", SkillType::SkillQualityTraps},
      {"-qualitystations-", SkillType::SkillQualityStations},
      {"-qualityhealings-", SkillType::SkillQualityHealing},
      {"-abilitydamage-", SkillType::SkillAbilityDamage},
      {"-abilityhp-", SkillType::SkillABilityHp}};
  SkillType type = SkillType::SkillNotImplemented;
  for (const auto& [text, kind] : KINDS)
    if (key.find(text) != key.npos) type = kind;
  return type;
}

GearInMatch::GearInMatch(ConfigurationsModule& tables)
    : m_Base(tables.need<waBase>()), m_Definitions(tables.need<waDefinition>()), m_Skills(tables.need<waSkills>()) {
  for (const LevelSettingsRow& row : tables.need<LevelSettings>().rows) m_LevelLimit.push_back(row.MaxAttachmentLevel);
  // Takes the last row for the highest level, so the rows must ascend. With an empty table the top
  // stays 0, and bots get no gear.
  const auto& levels = tables.need<waSlotLevels>().rows;
  if (!levels.empty()) m_TopSlotLevel = levels.back().Level;
}

std::unique_ptr<WeaponAttachments> GearInMatch::CreateGameConfig() const {
  auto config = std::make_unique<WeaponAttachments>();
  config->Id = WeaponAttachments::ID;
  config->path = "weapon-attachments";
  config->qualityLimit.assign(m_Base.levelLimits.begin(), m_Base.levelLimits.end());
  config->levelLimit = m_LevelLimit;

  std::map<std::string, int32_t> stats, skills;
  for (const waBaseRow& row : m_Base.rows) {
    const BaseKey& key = row.KeyLevel;
    if (key.type == BaseKey::None || key.type == BaseKey::Npc) continue;
    // The size is read before the push below, so it is the index that the new stat gets. Later
    // rows with the same key find that stat again.
    auto [place, isNew] = stats.try_emplace(key.SearchKey(), int32_t(config->stats.size()));
    if (isNew) config->stats.push_back({key.type, {}});
    auto& levels = config->stats[size_t(place->second)].bonusPromile;
    // Rows may come in any order of levels. A level that is skipped gets zeros for every quality,
    // and growing never drops levels already filled.
    if (levels.size() <= size_t(key.level)) levels.resize(size_t(key.level) + 1, std::vector<uint16_t>(GEAR_QUALITIES));
    levels[size_t(key.level)].assign(row.boosts.begin(), row.boosts.end());
  }
  for (const waSkillsRow& row : m_Skills.rows) {
    // If a key occurs twice, its first row counts. The second is still pushed, so that an index
    // stays equal to the row's number.
    skills.try_emplace(row.Key, int32_t(config->skills.size()));
    config->skills.push_back({skillTypeOf(row.Key), row.values});
  }

  auto indexIn = [](const std::map<std::string, int32_t>& all, const std::string& key, const std::string& piece) {
    // An empty key means that the piece has no such stat or skill, and gives -1 silently. An
    // unknown key gives -1 too, but is logged.
    auto found = all.find(key);
    if (found == all.end() && !key.empty()) contentlog::error("waDefinition, row " + piece + ": there is no " + key);
    return found == all.end() ? -1 : found->second;
  };
  config->attachmentDefinitions.push_back({-1, -1, std::vector<int32_t>(GEAR_QUALITIES, -1)});
  for (const waDefinitionRow& row : m_Definitions.rows) {
    WeaponAttachmentDefinition& piece = config->attachmentDefinitions.emplace_back();
    piece.base1Index = indexIn(stats, row.Base1, row.Key);
    piece.base2Index = indexIn(stats, row.Base2, row.Key);
    for (const std::string& skill : row.skills) piece.skillIndex.push_back(indexIn(skills, skill, row.Key));
  }
  return config;
}

void GearInMatch::FillAttachments(RuntimePlayer& player, const AttachmentsInventoryRaw& gear,
                                  const std::string& heroId) const {
  for (size_t i = 0; i < player.attachments.attachments.size(); i++) {
    // Cleared first, so that a slot without a piece, or with one that the table doesn't know, ends
    // up empty and keeps nothing from before.
    player.attachments.attachments[i] = {};
    const AttachmentRaw* worn = i < gear.slots.size() ? gear.slots[i].GetEquippedAttachment(heroId) : nullptr;
    if (!worn) continue;
    const waDefinitionRow* row = m_Definitions.GetRow(worn->id);
    if (!row) contentlog::error("NOT FOUND attachment " + worn->id);
    else
      player.attachments.attachments[i] = {uint8_t(gear.slots[i].level), uint16_t(row - m_Definitions.rows.data() + 1),
                                           uint8_t(worn->quality)};
  }
}

// nextInt leaves out its upper end, hence the + 1.
static int between(int low, int high, RandomSession& random) { return random.nextInt(low, high + 1); }
static std::pair<int, int> lowAndHigh(const std::vector<int32_t>& offset) {
  return offset.size() < 2 ? std::pair(0, 0) : std::pair(offset[0], offset[1]);
}

// Each slot takes a share of what is left of the match's total, so that the levels add up to that total.
std::vector<int> GearInMatch::botLevels(const AttachmentSlotsData& match, const std::vector<int32_t>& offset,
                                        RandomSession& random) const {
  auto [low, high] = lowAndHigh(offset);
  std::vector<int> levels;
  int mean = match.level / SLOTS, left = match.level;
  for (int slotsLeft = SLOTS - 1; slotsLeft >= 0; slotsLeft--) {
    // With a total of 60 and a diff of 3, the mean is 10 and a slot draws 7 to 13, but no more
    // than what is left.
    int level = std::min(std::clamp(mean + between(-match.diff, match.diff, random), 0, m_TopSlotLevel), left);
    // Takes at least what the later slots couldn't hold at mean + diff each. After three draws of
    // 7 out of 60, 39 is left for three slots, so this one must take 39 - 2 * 13 = 13. The last
    // slot takes exactly the rest.
    level = std::max(level, left - slotsLeft * (mean + match.diff));
    // The offset is added after the share is settled and isn't taken from `left`, so it moves the
    // bot's sum away from the match's total.
    levels.push_back(std::clamp(level + between(low, high, random), 0, m_TopSlotLevel));
    left -= level;
  }
  std::sort(levels.begin(), levels.end());
  return levels;
}

std::vector<int> GearInMatch::botQualities(const AttachmentSlotsData& match, const std::vector<int32_t>& offset,
                                           RandomSession& random) const {
  auto [low, high] = lowAndHigh(offset);
  int mean = match.quality / SLOTS;
  low = std::clamp(mean + low, 0, BEST_QUALITY);
  high = std::clamp(mean + high, 0, BEST_QUALITY);
  std::vector<int> qualities;
  // Brings the total into what six slots between low and high can add up to. The max keeps the
  // clamp's bounds in order even if the offsets come reversed.
  int left = std::clamp(match.quality, low * SLOTS, std::max(low, high) * SLOTS);
  for (int slotsLeft = SLOTS - 1; slotsLeft >= 0; slotsLeft--) {
    // Works like the shares in botLevels. The rest can run out early: with 12 in all and a high of
    // 3, four draws of 3 leave 0 for the last two slots, even if low is 1.
    int quality = std::max(std::min(between(low, high, random), left), left - slotsLeft * high);
    left -= quality;
    qualities.push_back(quality);
  }
  std::sort(qualities.begin(), qualities.end());
  return qualities;
}

void GearInMatch::FillBotAttachments(RuntimePlayer& bot, const AttachmentSlotsData& match,
                                     const std::vector<int32_t>& levelOffset, const std::vector<int32_t>& qualityOffset,
                                     RandomSession& random) const {
  std::vector<int> levels = botLevels(match, levelOffset, random),
                   qualities = botQualities(match, qualityOffset, random);
  std::array<int, SLOTS> slots;
  for (int i = 0; i < SLOTS; i++) slots[size_t(i)] = i;
  // Swapping keeps each slot in the list exactly once, so each gets one level and one quality.
  for (int& slot : slots) std::swap(slot, slots[size_t(random.nextInt(0, SLOTS))]);

  for (int slot : slots) {
    // The highest level chooses first, while all qualities are still there.
    int level = levels.back();
    levels.pop_back();
    // Takes a piece whose quality allows this level. If none is left, takes any piece and raises its quality as far as
    // needed.
    auto carries = [&](int quality) { return m_Base.levelLimits[size_t(quality)] >= level; };
    // Walks down from the best quality to the first one that carries the level, which needs the
    // ascending order. If the qualities are 1, 1, 2, 2, 3, 3 and the level needs 2, it stops at 2,
    // and one of the last four is picked.
    int fitting = int(qualities.size());
    while (fitting > 0 && carries(qualities[size_t(fitting) - 1])) fitting--;
    if (fitting == int(qualities.size())) fitting = 0;
    auto picked = qualities.begin() + random.nextInt(fitting, int(qualities.size()));
    int quality = *picked;
    qualities.erase(picked);
    while (quality < BEST_QUALITY && !carries(quality)) quality++;

    Attachment& entry = bot.attachments.attachments[size_t(slot)];
    // Stays without a piece if the level is 0 or the table has none for this slot.
    entry = {uint8_t(level), 0, 0};
    int row = level > 0 ? m_Definitions.GetRandomInslot(slot, random) : -1;
    if (row >= 0) entry = {uint8_t(level), uint16_t(row + 1), uint8_t(quality)};
  }
}
