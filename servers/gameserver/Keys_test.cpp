// A player's record is JSON here and a struct in the client. Where a key is mistyped, it reads as 0 and nobody is told:
// so each one that the server uses must be known to the client, to the rules in content/live, or to the list below.
#include <doctest/doctest.h>

#include <filesystem>
#include <regex>
#include <set>

#include "engine/core/Content.h"
#include "tools/json/json.h"

using nlohmann::json;
using Keys = std::set<std::string>;

// Keys that are right, though neither the client's structs nor content/live name them.
static const Keys OWN{
    // what the server notes for itself, most of it below "server" in a player's record
    "server", "battle", "language", "letters", "fight", "battleCrateOffered", "champions", "feast", "formerBank",
    "granted", "had", "interrupted", "kept", "notActiveShown", "offerStarts", "offered", "refreshed", "rewardOf",
    "rewarded", "season", "seen", "sheets", "spared", "turns", "untold", "vipReceipt", "welcomed",
    // parts of requests, chat lines, clans and battles
    "autoKick", "autoKickDays", "cNum", "tag", "u2id", "battleId", "battles", "bufferId", "channel", "destination",
    "fileName", "lastMessageId", "lifetime", "partycode", "purchaseReceipt", "reward",
    // names of things, and of columns and levels in tables
    "Atoms", "Boosters", "Bucks", "Gold", "Gain_Xp_Hero", "HeroUpgradeFirstTime", "Item1", "Item2", "Player",
    "Tutorial", "levels", "rows"};

template <class Use> static void eachSource(const char* folder, Use use) {
  for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
    const std::string name = file.path().string();
    if ((name.ends_with(".h") || name.ends_with(".cpp")) && !name.ends_with("_test.cpp"))
      use(engine::Content::read(name).value());
  }
}

static void addWords(Keys& keys, const std::string& text) {
  std::string word;
  for (char letter : text + " ")
    if (std::isalnum(uint8_t(letter)) || letter == '_') word += letter;
    else if (!word.empty()) keys.insert(std::exchange(word, ""));
}

// All words between `begin` and `end`, wherever they stand in the text.
static void collect(Keys& keys, const std::string& text, const std::string& begin, char end) {
  for (size_t at = text.find(begin); at != text.npos; at = text.find(begin, at)) {
    at += begin.size();
    addWords(keys, text.substr(at, text.find(end, at) - at));
  }
}

static void collect(Keys& keys, const json& rules) {
  for (const auto& [key, value] : rules.items()) {
    if (rules.is_object()) keys.insert(key);
    if (value.is_structured()) collect(keys, value);
  }
}

TEST_CASE("each key that the server uses is known to somebody else, or its own") {
  Keys known = OWN;
  for (const char* folder : {"game", "framework"})
    eachSource(folder, [&](const std::string& text) {
      collect(known, text, "each(\"", '"');
      collect(known, text, "\"playerData/", '"');
      for (const char* list : {"FIELDS(", "REPLY("}) collect(known, text, list, ')');
    });
  for (const auto& file : std::filesystem::directory_iterator("content/live"))
    if (file.path().extension() == ".json") collect(known, json::parse(engine::Content::read(file.path()).value()));

  const std::regex use(
      R"re(\["(\w+)"\]|(?:numberAt|addOnce)\([^"]*?"(\w+)"|\.(?:contains|at)\("(\w+)"|textAt\([^"]*?"((?:/\w+)+)")re");
  std::string unknown;
  eachSource("servers/gameserver", [&](const std::string& text) {
    for (std::sregex_iterator found(text.begin(), text.end(), use), end; found != end; ++found) {
      Keys used;
      for (size_t i = 1; i < found->size(); i++) addWords(used, (*found)[i]);
      for (const std::string& key : used)
        if (!known.contains(key)) unknown += key + " ";
    }
  });
  CHECK(unknown == "");
}
