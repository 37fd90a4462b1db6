// Gear: what heroes wear, and how it gets better.
#include "framework/content/tables/GearTables.h"
#include "framework/content/tables/HeroTables.h"
#include "servers/gameserver/Granting.h"

namespace {
struct Piece {
  std::string id;
  size_t quality;
  auto operator<=>(const Piece&) const = default;
};
}  // namespace

static int slotOf(const std::string& id) { return rowOf<waDefinition>("waDefinition", id).Slot; }

static int64_t countOf(const json& player, const Piece& piece) {
  const json& items = player.at("attachments").at("items");
  if (!items.contains(piece.id) || items[piece.id].size() <= piece.quality) return 0;
  return items[piece.id][piece.quality];
}

static Piece pieceIn(Call& call, const char* id, const char* quality) {
  return {call.form(id), size_t(call.number(quality))};
}

static void equip(Call& call) {
  Piece piece = pieceIn(call, "attachmentId", "quality");
  if (countOf(call.player, piece) < 1) throw Refusal{NOT_VALID, "the player doesn't have " + piece.id};
  const HeroesRow& wearer = rowOf<Heroes>("Heroes", call.form("heroId"));  // the player needn't have him yet
  json& equipped = call.player["attachments"]["slots"].at(size_t(slotOf(piece.id)))["equipped"];
  const json worn{{"id", piece.id}, {"quality", piece.quality}};
  equipped[wearer.Id] = worn;
  if (call.form("all") != "1") return;
  for (const HeroesRow& hero : designTables().need<Heroes>().rows)  // also heroes whom the player doesn't have yet
    if (hero.Used) equipped[hero.Id] = worn;
}

// ---- Merging

// In `code`, s3 stands for the same piece in quality 3, t3 for any piece of quality 3 for the same slot.
static bool fits(const std::string& code, const Piece& first, const Piece& other) {
  if (code.size() < 2 || size_t(std::atoi(code.c_str() + 1)) != other.quality) return false;
  return code[0] == 't' ? slotOf(first.id) == slotOf(other.id) : first.id == other.id;
}

static const waMergingsRow* mergingOf(size_t quality) {
  for (const waMergingsRow& row : designTables().need<waMergings>().rows)
    if (size_t(row.item1Quality) == quality) return &row;
  return nullptr;
}

// Takes away one copy of a piece. If `isImproved`, heroes who wore the piece now wear the improved one. Otherwise they
// lose it only with the last copy.
static void remove(json& player, const Piece& piece, bool isImproved) {
  addGear(player, piece.id, piece.quality, -1);
  if (!isImproved && countOf(player, piece) > 0) return;
  for (json& worn : player["attachments"]["slots"].at(size_t(slotOf(piece.id)))["equipped"])
    if (worn["id"] == piece.id && worn["quality"] == piece.quality)
      worn = isImproved ? json{{"id", piece.id}, {"quality", piece.quality + 1}} : json{{"id", ""}, {"quality", -1}};
}

static void merge(json& player, const Piece& first, const Piece& second, const Piece& third) {
  const waMergingsRow* row = mergingOf(first.quality);
  if (!row || !fits(row->Item2, first, second) || !fits(row->Item3, first, third))
    throw Refusal{NOT_VALID, "these pieces can't be merged"};
  std::map<Piece, int64_t> needed;
  for (const Piece& piece : {first, second, third}) needed[piece]++;
  for (const auto& [piece, count] : needed)
    if (countOf(player, piece) < count) throw Refusal{NOT_VALID, "the player doesn't have enough of " + piece.id};
  addGear(player, first.id, first.quality + 1, 1);
  remove(player, first, true);
  remove(player, second, false);
  remove(player, third, false);
}

// Merges all gear of which the player has three equal pieces, from the lowest quality up. The reply leaves out new
// pieces that were merged again at once.
static void mergeAll(Call& call) {
  std::map<Piece, int64_t> made;
  for (const waMergingsRow& row : designTables().need<waMergings>().rows) {
    const auto quality = size_t(row.item1Quality);
    const std::string same = "s" + std::to_string(quality);
    if (row.Item2 != same || row.Item3 != same) break;  // only the table's first rows merge three equal pieces
    for (const waDefinitionRow& gear : designTables().need<waDefinition>().rows) {
      Piece piece{gear.Key, quality};
      const int64_t times = countOf(call.player, piece) / 3;
      for (int64_t i = 0; i < times; i++) merge(call.player, piece, piece, piece);
      if (times > 0) made[{piece.id, quality + 1}] = times;
    }
  }
  call.reply["rewards"] = json::array();
  for (const auto& [piece, count] : made)
    if (const int64_t left = std::min(count, countOf(call.player, piece)); left > 0)
      call.reply["rewards"].push_back(
          reward(RewardType::WeaponAttachment, left, json{{"id", piece.id}, {"quality", piece.quality}}.dump()));
  call.reply["attachments"] = call.player["attachments"];
}

// The first step costs nothing: it is a gift of the tutorial.
static void upgradeSlot(Call& call) {
  json& slot = call.player["attachments"]["slots"].at(size_t(call.number("slot")));
  int64_t level = call.number("lvl");
  const auto& rows = designTables().need<waSlotLevels>().rows;
  if (level != numberAt(slot, "level") + 1 || size_t(level) > rows.size())
    throw Refusal{NOT_VALID, "the slot's level is " + slot["level"].dump()};
  if (call.form("ftue") == "1") {
    for (const json& other : call.player["attachments"]["slots"])
      if (numberAt(other, "level") > 1) throw Refusal{NOT_VALID, "only the first step is free"};
    once(call, {"ftue"});
  } else {
    const waSlotLevelsRow& cost = rows[size_t(level - 1)];
    if (numberAt(slot, "blueprints") < cost.Blueprints) throw Refusal{NOT_VALID, "not enough blueprints"};
    pay(call, "Bucks", cost.Bucks);
    add(slot["blueprints"], -cost.Blueprints);
  }
  slot["level"] = level;
}

static const Answers GEAR_ANSWERS{
    {"equipattachment", equip},
    {"upgradeslot", upgradeSlot},
    {"mergeAllAttachments", mergeAll},
    {"mergeAttachments",
     [](Call& call) {
       merge(call.player, pieceIn(call, "attachmentId", "quality"), pieceIn(call, "secondId", "secondQuality"),
             pieceIn(call, "thirdId", "thirdQuality"));
     }},
};
