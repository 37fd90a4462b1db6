/*
 * Implements a complete deterministic match on top of the frame and simulation interfaces. Start()
 * and LoadAssets() set the seed and the speed, Init() places the tokens, and advance() moves them
 * by the inputs or by random words. Whatever influences a later tick has to be in the frame,
 * because frames are copied and simulated again; the game object holds only settings that stay the
 * same on all devices, apart from the deliberate drift.
 */
#pragma once
// The smallest game worth a session, for tests: a dozen tokens on a field. Each player steers one by the low bits of
// his input word, and a command drops a mark where it stands. Some tokens wander, so that every tick draws random
// numbers.

#include "lockstep/session/Simulation.h"
#include "lockstep/state/AssetForms.h"

struct ToyToken {
  // The slot whose input steers the token, or -1 for one that wanders.
  int32_t player = -1;
  int32_t x = 0, y = 0;
  int32_t missed = 0;  // ticks in which the player's input was replaced
  FIELDS(player, x, y, missed)
};
struct ToyMark {
  int32_t x = 0, y = 0, color = 0;
  FIELDS(x, y, color)
};
struct ToySign : Asset {
  int32_t color = 0;
};
struct ToyBumped {
  static constexpr EventKind KIND{1, EVERY_FRAME, 37};
  // The wall is the direction the token tried to go, 0 to 3 as in walk(), not a coordinate.
  int32_t player, wall;
  FIELDS(player, wall)
};
struct ToySurelyBumped {  // the same event, but raised on verified frames only
  static constexpr EventKind KIND{3, SYNCED, 43};
  int32_t player, wall;
  FIELDS(player, wall)
};
struct ToyMarked {
  static constexpr EventKind KIND{2, SYNCED, 41};
  int32_t player, color;
  FIELDS(player, color)
};

class ToyFrame final : public FrameBase {
 public:
  // The comma runs registerTypes() before the base class is constructed; the constructor's body
  // would be too late for that.
  explicit ToyFrame(const Assets& assets) : FrameBase((registerTypes(), assets)) {}

  // Part of the frame, so that a tick simulated again from a copy draws the same numbers.
  RandomSession random;
  std::map<int32_t, std::vector<uint8_t>> names;  // what the players told about themselves

  void Copy(const FrameBase& other) override;
  void serializePlayers(FrameSerializer& s) override;
  const ToyToken* tokenOf(int player);

 protected:
  void serializeGame(FrameSerializer& s) override { s.value(random); }

 private:
  static void registerTypes();
};

class ToyGame final : public Simulation {
 public:
  static constexpr int PLAYERS = 4, TOKENS = 12, SIZE = 100;

  std::string Start(const SessionConfig& session, std::span<const uint8_t> runtimeConfig) override;
  std::unique_ptr<FrameBase> newFrame() override { return std::make_unique<ToyFrame>(m_Assets); }
  void Init(FrameBase& frame) override;
  void advance(FrameBase& frame, const TickInputs& inputs) override;
  // The speed travels as one byte, so only 0 to 255 come back unchanged.
  std::vector<uint8_t> saveAssets() override { return {uint8_t(speed)}; }
  std::string LoadAssets(std::span<const uint8_t> assets) override;

  int speed = 1;
  int driftsFrom = 0;  // from this frame on, this device computes wrong positions, to cause a desync; 0: never
  std::function<void(ToyFrame&)> onVerified = [](ToyFrame&) {};

 private:
  Assets m_Assets;
  int m_Seed = 0;
  bool m_DebugCommands = false;
};

inline void ToyFrame::registerTypes() {
  Components::setUp([] {
    Components::add<ToyToken>("ToyToken");
    Components::add<ToyMark>("ToyMark");
    setAssetForms({{"ToySign", typeid(ToySign), [] { return std::make_unique<ToySign>(); },
                    [](Asset& sign, FrameSerializer& s) { s.value(static_cast<ToySign&>(sign).color); }}});
  });
}

inline void ToyFrame::Copy(const FrameBase& other) {
  // The other frame must be a ToyFrame, as the casts are unchecked. A new field has to be copied
  // here as well, or predictions would start from stale values.
  FrameBase::Copy(other);
  random = static_cast<const ToyFrame&>(other).random;
  names = static_cast<const ToyFrame&>(other).names;
}

inline void ToyFrame::serializePlayers(FrameSerializer& s) {
  auto count = int32_t(names.size());
  s.value(count);
  auto entry = names.begin();
  // When reading, the count comes from the data, so a failure has to end the loop early. When
  // writing, the map's order makes equal names give equal bytes.
  for (int32_t i = 0; i < count && !s.failed(); i++) {
    std::pair<int32_t, std::vector<uint8_t>> player;
    if (!s.reading()) player = *entry++;
    s.value(player.first);
    serialize(player.second, s);
    if (s.reading()) names.insert(std::move(player));
  }
}

inline const ToyToken* ToyFrame::tokenOf(int player) {
  // Null if no token belongs to the player.
  for (auto [entity, token] : each<ToyToken>())
    if (token.player == player) return &token;
  return nullptr;
}

inline std::string ToyGame::Start(const SessionConfig& session, std::span<const uint8_t> runtimeConfig) {
  // Checked before anything is stored. The byte is the seed, so there are 256 different matches at
  // a given speed.
  if (runtimeConfig.size() != 1) return "The toy needs one byte of configuration.";
  m_Seed = runtimeConfig[0];
  m_DebugCommands = session.debugCommands;
  return "";
}

inline std::string ToyGame::LoadAssets(std::span<const uint8_t> assets) {
  if (assets.size() != 1) return "The toy has one asset.";
  speed = assets[0];
  return "";
}

inline void ToyGame::Init(FrameBase& frame) {
  auto& toy = static_cast<ToyFrame&>(frame);
  toy.random = RandomSession(m_Seed);
  // Tokens 0 to 3 belong to the players, 4 to 11 wander. Braces evaluate their values from left to
  // right, so x is drawn before y with every compiler.
  for (int i = 0; i < TOKENS; i++)
    toy.add<ToyToken>(toy.create(), {i < PLAYERS ? i : -1, toy.random.nextInt(0, SIZE), toy.random.nextInt(0, SIZE)});
}

// A word's low two bits are a direction, the next one says whether to go there.
inline void walk(ToyFrame& toy, ToyToken& token, uint32_t word, int speed) {
  // Word 5 has the bit 4 set and direction 1, so x grows by the speed; word 6 lowers y.
  if (!(word & 4)) return;
  static constexpr int X[] = {0, 1, 0, -1}, Y[] = {1, 0, -1, 0};
  int x = token.x + X[word & 3] * speed, y = token.y + Y[word & 3] * speed;
  // A step that would leave the field isn't shortened: at x = 98 and speed 3 the token stays at
  // 98. Only a player's token raises events for it.
  bool inside = x >= 0 && y >= 0 && x < ToyGame::SIZE && y < ToyGame::SIZE;
  if (inside) {
    token.x = x;
    token.y = y;
  } else if (token.player >= 0) {
    toy.raise(ToyBumped{token.player, int32_t(word & 3)});
    toy.raise(ToySurelyBumped{token.player, int32_t(word & 3)});
  }
}

inline void ToyGame::advance(FrameBase& frame, const TickInputs& inputs) {
  auto& toy = static_cast<ToyFrame&>(frame);
  for (auto [entity, token] : toy.each<ToyToken>()) {
    // A player's token wanders too if the tick has no slot for it: with two slots, tokens 2 and 3
    // draw random words.
    if (token.player < 0 || size_t(token.player) >= inputs.size()) {
      walk(toy, token, uint32_t(toy.random.nextInt(0, 8)), speed);
      continue;
    }
    const SlotInput& input = inputs[size_t(token.player)];
    walk(toy, token, input.word, speed);
    // The token has already walked by the input that stands in; this only counts it.
    if (input.flags & INPUT_REPLACED) token.missed++;
    if (input.payload.empty()) continue;
    // The empty payload is ruled out above, so the first byte exists. A command's first byte is
    // the color: 199 drops a mark, 200 does so only with debug commands on. That setting must be
    // the same on all devices, or some would create an entity that others lack.
    if (!(input.flags & PAYLOAD_IS_COMMAND)) toy.names[token.player] = input.payload;
    else if (int color = input.payload[0]; color < 200 || m_DebugCommands) {  // colours from 200 on are for developers
      toy.add<ToyMark>(toy.create(), {token.x, token.y, color});
      toy.raise(ToyMarked{token.player, color});
    }
  }
  // Only wandering tokens are moved, and no random number is drawn, so the generator stays in step
  // with the other devices.
  if (driftsFrom && toy.Number >= driftsFrom)
    for (auto [entity, token] : toy.each<ToyToken>())
      if (token.player < 0) token.x = 0;
  toy.commit();
  // Predictions may simulate a tick several times and don't call this. It comes after commit(), so
  // the callback sees the finished tick.
  if (toy.IsVerified) onVerified(toy);
}
