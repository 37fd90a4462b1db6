/*
 * Runs the match for coins: who has how many, who leads, and where coins appear again. The counts
 * lie in each player's holder, the leaderboard and the coin slots in the data of the mode. Taking
 * a coin moves a player up the board and dying moves him down, in both cases by swaps with his
 * neighbours, so the board is never sorted as a whole. Whoever stands first when the time is up
 * wins. DoInit has to run first, since it fills the board and makes one coin slot for each spawn
 * point.
 */
#include "simulation/rules/PlunderSystem.h"

#include "simulation/combat/EndGame.h"
#include "simulation/combat/ItemSpawning.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/ProximityHelper.h"
#include "simulation/model/Events.h"
#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"

namespace {
constexpr int SLOTS_A_FRAME = 5, RETRY_FRAMES = 5;

// Null while the match holds the data of another mode; the callers then leave without doing
// anything.
PlunderSpecificData* plunder(Frame& f) { return f.Global().modeSpecific.get<PlunderSpecificData>(); }

uint16_t& coinsOf(Frame& f, PlayerRef player) { return f.Global().playerHolders[player].modeData.plundering().coins; }

// The search leaves out the last place, so whoever isn't found before it is taken to be there: of
// 10 places 0 to 8 are searched, and 9 is the answer for the rest.
int placeOf(const Frame& f, const PlunderSpecificData& data, PlayerRef player) {
  return int(std::find(data.leaderboard.begin(), data.leaderboard.begin() + f.PlayerCount() - 1, player) -
             data.leaderboard.begin());
}

void tellLeader(Frame& f, PlayerRef leader) {
  f.raise(EventLeaderChanged{f.Global().playerHolders[leader].character, leader});
}

bool spawnCoin(Frame& f, RespawnCoinData& slot, const Spawnpoint& point) {
  // Crowded spots are passed over. After three failures the slot is left untouched, and
  // respawnCoins tries again later.
  for (int attempt = 0; attempt < 3; attempt++) {
    Vec2 position = point.GetRamdomInside(f.RNG());
    if (ProximityHelper::CheckIfSomethingIsNear(f, position, point.height)) continue;
    EntityRef coin =
        ItemSpawning::TrySpawnIndexedItem(f, position, point.height, ItemSpawning::indexOf(CommonItemType::Coin));
    if (!coin) continue;
    // -1 marks a slot whose coin lies on the field, so that respawnCoins skips it until KillCoin
    // sets a new time.
    slot = {-1, coin};
    return true;
  }
  return false;
}

void respawnCoins(Frame& f, PlunderSpecificData& data) {
  const auto& points = mapData(f).bonusSpawnPoints;
  // Counts the slots tried, whether or not a coin appears, which limits the searching done in one
  // frame.
  int budget = SLOTS_A_FRAME;
  auto slots = f.list(data.respawnCoins);
  for (int i = 0; i < slots.size() && i < int(points.size()) && budget > 0; i++) {
    // A slot is due once its frame has passed: one set for 100 gets its first try in 101.
    if (slots[i].respawnFrame < 0 || slots[i].respawnFrame >= f.Number) continue;
    budget--;
    // Must come before the try: a success overwrites the frame with -1, and adding afterwards
    // would turn that into 4 and put a second coin there.
    slots[i].respawnFrame += RETRY_FRAMES;
    spawnCoin(f, slots[i], points[size_t(i)]);
  }
}

void endMatch(Frame& f, PlayerRef winner) {
  // From here on Update can't end the match again, and a death no longer costs coins.
  EndGame::SetGameEnded(f);
  const PlayerHolder& holder = f.Global().playerHolders[winner];
  const Transform2D* transform = f.get<Transform2D>(holder.character);
  const TransformVertical* vertical = f.get<TransformVertical>(holder.character);
  for (PlayerHolder& player : f.players()) player.modeData.plundering().lostCoins = 0;
  // A winner whose character is gone is shown where he died.
  bool seen = transform && vertical;
  f.raise(
      EventGameEnd{winner, seen ? transform->Position : holder.diePosition, seen ? vertical->Position : holder.dieH});
}
}  // namespace

void PlunderSystem::OnInit(Frame& f) {
  f.logInfo("#PLUNDER# init for mode {0}", f.Config().gameType);
  auto* settings = f.Config().modeData.as<PlunderingGameModeConstants>();
  if (f.Config().gameType == GameType::Plunder && settings) return DoInit(f, f.In(settings->duration));
  // In other modes the system switches itself off, and its data isn't set up here.
  f.SystemDisable<PlunderSystem>();
  f.logInfo("#PLUNDER# deactivating, go own way");
}

// Also works for a mode other than Plunder if called with an end frame; it then sets up the board
// and the slots but lays out no coins in advance.
void PlunderSystem::DoInit(Frame& f, int32_t endFrame) {
  PlunderSpecificData& data = f.Global().modeSpecific.plunderData();
  data.leaderboard = {};
  for (const PlayerHolder& holder : f.players()) {
    coinsOf(f, holder.player) = 0;
    // With everybody at 0, the order of the slots serves as the first ranking.
    data.leaderboard[size_t(holder.player.slot())] = holder.player;
  }
  data.endFrame = endFrame;
  auto slots = f.list(data.respawnCoins);
  // Emptied first, so that a second call doesn't leave more slots than points. Slot i belongs to
  // point i.
  slots.free();
  for (size_t i = 0; i < mapData(f).bonusSpawnPoints.size(); i++) slots.add({});

  auto* settings = f.Config().modeData.as<PlunderingGameModeConstants>();
  if (f.Config().gameType != GameType::Plunder || !settings) return;
  for (Vec2 position : settings->coinPrespawnsPositions) {
    EntityRef coin =
        ItemSpawning::TrySpawnIndexedItem(f, position, 0.1_fp, ItemSpawning::indexOf(CommonItemType::Coin));
    // These coins enter no slot, so they don't come back once taken.
    if (coin) f.need<TakeableItem>(coin).set(TakeableItem::NEED_UI_HINT);
  }
}

void PlunderSystem::Update(Frame& f) {
  PlunderSpecificData* data = plunder(f);
  if (!data) return;
  respawnCoins(f, *data);
  int32_t left = data->endFrame - f.Number;
  // Equality raises each event in one frame only: at 60 frames a second, the one for 30 seconds
  // comes with 1800 frames left.
  for (int seconds : {60, 30, 15})
    if (left == seconds * f.updateRate() && !(seconds == 60 && f.Config().gameType == GameType::Tutorial2))
      f.raise(EventRemainToGameEnd{seconds});
  if (left == 0 && !f.Global().gameEnded) endMatch(f, data->leaderboard[0]);
}

void PlunderSystem::ProcessTakenCoin(Frame& f, PlayerRef player, int value, EntityRef coin) {
  PlunderSpecificData* data = plunder(f);
  if (!data)
    return f.logInfo("#PLUNDER# mode specific data is {0}, but expect {1}", f.Global().modeSpecific.Field(), 5);
  // In the tutorial, the player always leads: a coin with which a rival would catch up is lost.
  if (f.Config().gameType == GameType::Tutorial2 && player.slot() != 0 && coinsOf(f, player) + value >= coinsOf(f, 0))
    return KillCoin(f, coin);

  coinsOf(f, player) = uint16_t(coinsOf(f, player) + value);
  int place = placeOf(f, *data, player);
  // Remembers whether he was behind, so that a leader who takes another coin isn't announced
  // again.
  bool climbs = place > 0;
  // Only a smaller count is overtaken, so in a tie whoever was there first stays ahead. With 8, 5,
  // 5, a coin of 3 lifts the last to 8: he passes one 5 and stops behind the 8.
  for (; place > 0 && coinsOf(f, data->leaderboard[size_t(place - 1)]) < coinsOf(f, player); place--)
    std::swap(data->leaderboard[size_t(place)], data->leaderboard[size_t(place - 1)]);
  if (climbs && place == 0) tellLeader(f, player);
  // Comes on both paths, credited or lost, as it starts the wait for the next coin.
  KillCoin(f, coin);
}

void PlunderSystem::KillCoin(Frame& f, EntityRef coin) {
  PlunderSpecificData* data = plunder(f);
  auto* settings = f.Config().modeData.as<PlunderingGameModeConstants>();
  if (!data) return;
  // Doesn't remove the coin itself, but frees its slot and sets the time for the next. Coins that
  // were thrown have no slot, so nothing follows them.
  for (RespawnCoinData& slot : f.list(data->respawnCoins))
    if (slot.spawnedCoin == coin) slot = {f.In(settings ? settings->coinRespawnInterval : 0), {}};
}

void PlunderSystem::OnPlayerCharacterDie(Frame& f, EntityRef entity, LiveData* liveData, Vec2 forceVector, Place place,
                                         int, PlayerRef) {
  PlunderSpecificData* data = plunder(f);
  auto* settings = f.Config().modeData.as<PlunderingGameModeConstants>();
  PlayerRef dead = liveData->myOwner;
  if (f.Global().gameEnded || !data || !settings || !dead.valid()) return;

  PlunderSpecific& own = f.Global().playerHolders[dead].modeData.plundering();
  // playerCoins is a percentage. At 10, a player with 25 coins loses 2; with 7 the share is below
  // one coin and is raised to 1; with none he loses nothing.
  int share = own.coins * settings->playerCoins;
  own.lostCoins = uint16_t(share > 0 && share < 100 ? 1 : share / 100);
  own.coins = uint16_t(own.coins - own.lostCoins);

  // If players can come back, coins decide, and in a tie the dead one falls behind. If not,
  // everybody who isn't dead passes him, however few coins he has.
  auto staysAbove = [&](PlayerRef other) {
    return settings->reviveAllowed ? coinsOf(f, other) >= own.coins
                                   : f.Global().playerHolders[other].state != PlayerState::Dead;
  };
  int rank = placeOf(f, *data, dead);
  bool led = rank == 0;
  // Stops at the first who doesn't pass him, at a place without a valid player, or at the end of
  // the board.
  for (; rank + 1 < f.PlayerCount() && data->leaderboard[size_t(rank + 1)].valid() &&
         staysAbove(data->leaderboard[size_t(rank + 1)]);
       rank++)
    std::swap(data->leaderboard[size_t(rank)], data->leaderboard[size_t(rank + 1)]);
  if (led && rank != 0) tellLeader(f, data->leaderboard[0]);

  // playerOverCoins are added to the drop without being taken from anyone, so even a player
  // without coins can leave some.
  DropCoins(f, *settings, f.RNG(entity), place.transform->Position, place.vertical->Position, forceVector,
            own.lostCoins + settings->playerOverCoins);
}

// A few coins are thrown one by one. Of many, some are put together: fewer coins of higher value.
void PlunderSystem::DropCoins(Frame& f, const PlunderingGameModeConstants& settings, RandomSession& rng, Vec2 position,
                              Fixed h, Vec2 forceVector, int toDrop) {
  Vec2 base = ItemSpawning::directionOf(rng, forceVector);
  // Turns the throw by up to half a radian to either side.
  base = rotate(base, rng.nextFixed(-0.5_fp, 0.5_fp));
  if (toDrop < 1) return;

  constexpr int MOST = INT8_MAX;  // the highest value of a single coin
  // low is settled first, as it is the lower bound for high. Both end up between 1 and 127, so
  // each coin fits into int8_t and the loop below always gets closer to 0.
  int low = std::clamp<int>(settings.bigCoinValueMin, 1, MOST),
      high = std::clamp<int>(settings.bigCoinValueMax, low, MOST);
  // Both numbers are at least 1 here, so the division is valid. With low at 5, 23 coins give steps
  // of 36 degrees, and 3 coins steps of 60.
  Fixed step = fixed::PI / std::min(toDrop, low), fan;
  auto throwCoin = [&](int value) {
    ItemSpawning::TryThrowIndexedItem(f, rng, ItemSpawning::indexOf(CommonItemType::Coin),
                                      {position, h, rotate(base, fan), 2, {}}, int8_t(value));
    fan = ItemSpawning::nextInFan(fan, step);
  };
  for (int left = toDrop; left > 0;) {
    // A rest between high and twice high is halved, so that no small remainder is left over. With
    // low 5 and high 10, 23 becomes 10, 6 and 7, where full coins would leave 10, 10 and three
    // single ones.
    int chunk = left < high ? left : left > high && left < 2 * high ? std::max(left / 2, low) : high;
    // A chunk below low is thrown as single coins: with low at 5, a drop of 4 gives four coins of
    // 1.
    if (chunk >= low) throwCoin(chunk);
    else
      for (int i = 0; i < chunk; i++) throwCoin(1);
    left -= chunk;
  }
}
