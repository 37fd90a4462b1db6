/*
 * Turns rewards into JSON and text and back, and answers questions about what they contain.
 * Reading and writing share one list of keys, so a field added to it is handled both ways. Only
 * the type is treated apart, since it may arrive as a name or as a number. The text for analytics
 * is built on the same writing code.
 */
#include "game/requests/Rewards.h"

#include "engine/core/Log.h"
#include "game/requests/RewardRecord.h"
#include "tools/json/json.h"

namespace QV::Server {
using nlohmann::json;

JSON_RECORD(RewardDataRaw)
JSON_RECORD(std::vector<RewardDataRaw>)
JSON_RECORD(RewardResponseObject)
JSON_RECORD(InboxDataRaw)
JSON_RECORD(DatabaseMessage)
JSON_RECORD(NotificationToPlan)
JSON_RECORD(FriendsServerResponce)
JSON_RECORD(Meta::AssignmentServerResult)
JSON_RECORD(LeaderboardResponse)
JSON_RECORD(HeroesDataResult)

static const std::map<RewardType, std::string> NAMES{
    {RewardType::PlayerExperience, "PlayerExperience"},
    {RewardType::HeroSkin, "HeroSkin"},
    {RewardType::USE_TO_BE_AssignmentPoints, "USE_TO_BE_AssignmentPoints"},
    {RewardType::BoosterCard, "BoosterCard"},
    {RewardType::Currency, "Currency"},
    {RewardType::MasteryPathExperience, "MasteryPathExperience"},
    {RewardType::HeroCard, "HeroCard"},
    {RewardType::Lootbox, "Lootbox"},
    {RewardType::CrateToken, "CrateToken"},
    {RewardType::SeasonPassExperience, "SeasonPassExperience"},
    {RewardType::Trail, "Trail"},
    {RewardType::DropPod, "DropPod"},
    {RewardType::HeroWeapon, "HeroWeapon"},
    {RewardType::USE_TO_BE_GameMode, "USE_TO_BE_GameMode"},
    {RewardType::XpDoubler, "XpDoubler"},
    {RewardType::PiggyPoints, "PiggyPoints"},
    {RewardType::ModeSlot, "ModeSlot"},
    {RewardType::PlayerTitle, "PlayerTitle"},
    {RewardType::PlayerIco, "PlayerIco"},
    {RewardType::Blueprint, "Blueprint"},
    {RewardType::WeaponAttachment, "WeaponAttachment"},
    {RewardType::SkipRewardedAd, "SkipRewardedAd"},
    {RewardType::ClanFeature, "ClanFeature"},
    {RewardType::VisualLegendaryPassRewards, "VisualLegendaryPassRewards"},
    {RewardType::VisualBatteryRefill, "VisualBatteryRefill"}};

// A number without a name comes out as digits: 23 gives "23".
std::string nameOf(RewardType type) {
  auto found = NAMES.find(type);
  return found == NAMES.end() ? std::to_string(int(type)) : found->second;
}

// An unknown name is logged and becomes PlayerExperience, which callers can't tell from a real
// reward of that type.
RewardType RewardDataRaw::RewardTypeFromString(std::string_view name) {
  for (const auto& [type, text] : NAMES)
    if (text == name) return type;
  engine::logError("#RewardDataRaw# Unknown while RewardType trying to convert from string [" + std::string(name) +
                   "]");
  return RewardType::PlayerExperience;
}

template <class Reward, class Each> static void eachKey(Reward& r, Each each) {
  each("amount", r.amount);
  each("minAmount", r.minAmount);
  each("maxAmount", r.maxAmount);
  each("param", r.param);
  each("subRewards", r.subRewards);
  each("addDetails", r.addDetails);
}

// A missing or null key leaves its field as it was, so pass a fresh reward to get nothing but what
// the JSON says.
void readJson(const json& from, RewardDataRaw& reward) {
  if (auto type = from.find("type"); type != from.end() && !type->is_null())
    reward.type =
        type->is_string() ? RewardDataRaw::RewardTypeFromString(type->get<std::string>()) : type->get<RewardType>();
  eachKey(reward, [&](const char* key, auto& field) {
    if (auto found = from.find(key); found != from.end() && !found->is_null()) jsonfields::read(*found, field);
  });
}

void writeJson(json& to, const RewardDataRaw& reward) {
  // Type and amount are written even when they are 0, the other fields only if they differ from an
  // empty value: a range of 5 to 9 gives amount 0, minAmount 5, maxAmount 9.
  to = {{"type", reward.type}, {"amount", reward.amount}};
  RewardDataRaw copy = reward;
  eachKey(copy, [&](const char* key, auto& field) {
    if (field != std::decay_t<decltype(field)>{}) jsonfields::write(to[key], field);
  });
}

// Searches the direct subRewards only and stops at the first match. A matching range returns its
// amount, 0, which differs from -1.
int RewardDataRaw::GetScrappetCurrency(std::string_view currencyName) const {
  for (const RewardDataRaw& inner : subRewards)
    if (inner.type == RewardType::Currency && inner.param == currencyName) return inner.amount;
  return -1;
}

std::string RewardDataRaw::ToAnalyticsData() const {
  RewardDataRaw outer = *this;
  // writeJson() skips an empty list, so the key subRewards doesn't appear at all.
  outer.subRewards.clear();
  json to;
  writeJson(to, outer);
  return to.dump();
}

std::string RewardDataRaw::ToString() const {
  std::string count =
                  isRange() ? std::to_string(minAmount) + " - " + std::to_string(maxAmount) : std::to_string(amount),
              inner;
  // Inner rewards print themselves by recursion. The heading precedes only the first, and the
  // outer addDetails follows all of them.
  for (const RewardDataRaw& reward : subRewards)
    inner += (inner.empty() ? "\nSubrewards:\n" : "\n") + reward.ToString();
  return "type: " + nameOf(type) + ", amount: " + count + ", param: " + param + " " + inner + ", addDetails " +
         addDetails;
}

// The pointer leads into `rewards`: it is valid only while this reply lives and the list isn't
// changed.
const RewardDataRaw* RewardResponseObject::GetRewardOfTyppe(RewardType type) const {
  for (const RewardDataRaw& reward : rewards)
    if (reward.type == type) return &reward;
  return nullptr;
}

}  // namespace QV::Server
