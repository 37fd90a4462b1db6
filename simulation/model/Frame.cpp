/*
 * Runs the ticks of a match on its state: the globals, the components and the players' entries.
 * SetPlayerInput turns a slot's payload into a command or an entry; Update then announces new
 * entries and runs the systems that are switched on, catching exceptions step by step. Copy and
 * the serialize functions carry the state to another frame or device, and what was read is checked
 * before it is accepted. The other functions work out boosts, cooldowns and scores for the rules.
 */
#include "simulation/model/Frame.h"

#include "lockstep/state/Assets.h"
#include "lockstep/state/WireForms.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/Members.h"
#include "simulation/model/Registry.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/Signals.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WeaponComponents.h"

static const StaticColliders& staticsOf(const FrameContextUser& context) {
  static const StaticColliders none;
  auto* map = context.assets.find<StaticColliders>(context.runtimeConfig.Map);
  return map ? *map : none;
}

// The comma operator registers the components before FrameBase is constructed. Members are
// initialised in the order the class declares them, so m_Globals already exists when m_Physics is
// given its PhysicsState; declaring m_Physics earlier would hand it an object that isn't
// constructed yet.
Frame::Frame(const FrameContextUser& context)
    : FrameBase((registerComponents(), context.assets)),
      m_Context(context),
      m_Commands(context.runtimeConfig),
      m_Physics(*this, staticsOf(context), m_Globals.PhysicsState),
      m_PlayerData(std::make_shared<PlayerDataMap>()) {
  events = context.events;
  m_Globals.DeltaTime = Fixed::ratio(1, context.updateRate);
  m_Globals.NavMeshRegions = ~uint64_t(0);
  // Three random sessions: what crates and the zone draw doesn't change the random numbers of all other rules.
  m_Globals.RngSession = RandomSession(Config().Seed);
  m_Globals.crateRNG = RandomSession(Config().Seed ^ 0x43524154);
  m_Globals.mapData.RNG = RandomSession(Config().Seed ^ 0x5a4f4e45);
  for (int system = 0; system < context.systems.size(); system++) m_Globals.Systems.Set(system);
  onAdded[componentId<WeaponLeveling>] = [](FrameBase& f, EntityRef entity, void* component) {
    static_cast<Frame&>(f).signal(&ISignalOnComponentAdded<WeaponLeveling>::OnAdded, entity,
                                  static_cast<WeaponLeveling*>(component));
  };
}

// A system that fails is logged and stops for this tick. All other systems go on, the same way on every device.
template <class Step> void Frame::attempt(int system, Step&& step) {
  try {
    step();
  } catch (const std::exception& failure) {
    logError("{0} failed in frame {1}: {2}", m_Context.systems.nameOf(system), Number,
             std::string_view(failure.what()));
  }
}

template <class Step> void Frame::guarded(int system, Step&& step) {
  attempt(system, step);
  commit();
}

void Frame::Init() {
  for (int system = 0; system < m_Context.systems.size(); system++)
    guarded(system, [&] { m_Context.systems[system].OnInit(*this); });
  for (int system = 0; system < m_Context.systems.size(); system++)
    guarded(system, [&] { m_Context.systems[system].OnEnabled(*this); });
}

void Frame::SetPlayerInput(int player, Input input, uint8_t flags, std::span<const uint8_t> payload) {
  m_Globals.input[player] = input;
  // Replacing the whole Tick drops the last command and the dataSet mark, so a payload that is
  // empty or rejected leaves GetPlayerCommand with null.
  Tick& tick = m_Ticks[player] = {flags, false, nullptr};
  if (payload.empty()) return;
  if (!(flags & PAYLOAD_IS_COMMAND)) return SetPlayerData(player, payload);
  std::optional<Command> command = m_Commands.read(payload);
  const auto isSound = [this](const auto& read) { return hasOnlyMembers(read, heap); };
  if (!command || !std::visit(isSound, *command)) return;
  if (isDebugCommand(*command) && !m_Context.debugAllowed) return;
  tick.command = std::make_shared<const Command>(std::move(*command));
}

// Every player's entry passes through here, whether the player sends it or a snapshot holds it.
std::shared_ptr<const RuntimePlayer> Frame::admitted(RuntimePlayer player) const {
  if (player.teamId >= MAX_PLAYERS) player.teamId = NO_TEAM;
  completePlayer(player, m_Context.assets);
  return std::make_shared<const RuntimePlayer>(std::move(player));
}

// The payload is an entry and, behind it, the number of its sender. If it can't be read, the slot keeps the entry that
// it has.
void Frame::SetPlayerData(int player, std::span<const uint8_t> payload) {
  std::optional<RuntimePlayer> entry = payload.size() < 4 ? std::nullopt : RuntimePlayer::FromByteArray(payload);
  if (!entry || !hasOnlyMembers(*entry, heap)) return;
  uint32_t actorId = 0;
  // Puts together the last four bytes, lowest first: each new byte enters at the top and pushes
  // the earlier ones down. The bytes 01 02 00 00 give 0x01000000, 0x02010000, 0x00020100 and at
  // last 0x00000201, which is 513.
  for (uint8_t byte : payload.last(4)) actorId = actorId >> 8 | uint32_t(byte) << 24;
  auto players = std::make_shared<PlayerDataMap>(*m_PlayerData);
  (*players)[player] = {int32_t(actorId), {payload.begin(), payload.end()}, admitted(std::move(*entry))};
  m_PlayerData = std::move(players);
  m_Ticks[player].dataSet = true;
}

// Entries are announced before the systems run, and exchange clears the mark, so each is announced
// once. Listeners are guarded one by one, unlike in signal, where an exception ends the whole
// round. Whether a system is on is asked right before its turn: one that an earlier system
// switches off no longer runs in this tick.
void Frame::Update() {
  for (int player = 0; player < PlayerCount(); player++)
    if (std::exchange(m_Ticks[player].dataSet, false))
      for (auto [listener, system] : m_Context.systems.listening<ISignalOnPlayerDataSet>())
        if (SystemIsEnabled(system)) guarded(system, [&, heard = listener] { heard->OnPlayerDataSet(*this, player); });

  for (int system = 0; system < m_Context.systems.size(); system++)
    if (SystemIsEnabled(system)) guarded(system, [&] { m_Context.systems[system].Update(*this); });
}

// The bit changes before the callback, so OnEnabled and OnDisabled already see the new state, and
// it stays changed if they throw. The -1 that FindSystem returns for an unknown system does
// nothing. attempt doesn't commit, so a switch in the middle of another system's step leaves the
// commit to that step's guarded call.
void Frame::switchOne(int system, bool on) {
  if (system < 0 || SystemIsEnabled(system) == on) return;
  if (on) m_Globals.Systems.Set(system);
  else m_Globals.Systems.Clear(system);
  System& switched = m_Context.systems[system];
  attempt(system, [&] { on ? switched.OnEnabled(*this) : switched.OnDisabled(*this); });
}

void Frame::switchResting(Systems::Rests group, bool on) {
  for (int system = 0; system < m_Context.systems.size(); system++)
    if (m_Context.systems.rests(system) == group) switchOne(system, on);
}

RandomSession& Frame::RNG(EntityRef who) {
  auto* own = get<RandomGenerator>(who);
  return own ? own->RNG : RNG();
}

const RuntimePlayer* Frame::GetPlayerData(PlayerRef player) const {
  auto found = m_PlayerData->find(player.slot());
  return found == m_PlayerData->end() ? nullptr : found->second.Player.get();
}

const RuntimePlayer* Frame::GetPlayerOrBotData(const PlayerHolder& holder) const {
  if (!holder.bot) return GetPlayerData(holder.player);
  // A bot's slot counts places in Config().bots. As size_t, a negative slot becomes huge and fails
  // the range check below.
  auto slot = size_t(holder.player.slot());
  return slot < Config().bots.size() ? &Config().bots[slot].playerData : nullptr;
}

const RuntimePlayer* Frame::GetPlayerOrBotDataWithCheck(PlayerRef player) const {
  if (player == owner::HERO_BOSS) return &Config().heroBossData;
  return player.valid() && player.slot() < MAX_PLAYERS ? GetPlayerOrBotData(m_Globals.playerHolders[player]) : nullptr;
}

void Frame::WriteTeamBoost(const RuntimePlayer& data, uint8_t team) {
  if (team < MAX_PLAYERS) m_Globals.teamBoosts[team].AddForPlayer(data);
}

const TeamBoosts* Frame::GetTeamBoosts(PlayerRef player) const {
  if (!player.valid()) return nullptr;
  uint8_t team = m_Globals.playerHolders[player].team;
  return team < MAX_PLAYERS ? &m_Globals.teamBoosts[team] : nullptr;
}

static uint16_t scaled(uint16_t amount, Fixed factor) {
  return uint16_t(std::min((factor * int(amount)).ceil(), 0xffff));
}

static bool isHero(const RuntimePlayer* player, PlayerAbility hero) { return player && player->playerAbility == hero; }

// Team boosts win whenever the player has a team. A valid player without one gets the plain
// amount; the passive boost in playerData counts only if the PlayerRef is invalid, as for the hero
// boss.
uint16_t Frame::ApplyHealBoost(uint16_t hpAdd, const RuntimePlayer* playerData, PlayerRef player) const {
  if (const TeamBoosts* boosts = GetTeamBoosts(player)) return scaled(hpAdd, boosts->healingBoost);
  bool own = !player.valid() && isHero(playerData, PlayerAbility::RotatingAxe);
  return own ? scaled(hpAdd, playerData->passiveAbilityBoost) : hpAdd;
}

Fixed Frame::GetPoleBoosts(const RuntimePlayer* playerData, PlayerRef player) const {
  if (const TeamBoosts* boosts = GetTeamBoosts(player)) return boosts->poleItemsBoost;
  bool own = !player.valid() && isHero(playerData, PlayerAbility::TauntStation);
  return own ? playerData->passiveAbilityBoost : Fixed(1);
}

uint16_t Frame::ApplyDamageBoost(uint16_t damage, DamageType damageType, EntityTypes damageSource,
                                 const RuntimePlayer* playerData, PlayerRef player, DamageSourceType type) const {
  if (!playerData) return damage;
  bool explosion = damageType == DamageType::Explosion;
  bool mechanical =
      type == DamageSourceType::Gadget && (damageSource == EntityTypes::Spiderling ||
                                           damageSource == EntityTypes::Turret || damageSource == EntityTypes::Drone);
  // Both bonuses apply to an explosion of a mechanical gadget. For a team with 1.5 and 1.25 the
  // factor is 1.875, so 100 damage becomes 187.5 and is rounded up to 188.
  Fixed factor = 1;
  if (player.valid()) {
    const TeamBoosts* boosts = GetTeamBoosts(player);
    if (boosts && explosion) factor *= boosts->explosionBonus;
    if (boosts && mechanical) factor *= boosts->mechanicalBonus;
  } else {
    // This is the hero boss, who has no team boosts. His ability's factor is added to 1: with a factor of 1.2, he does
    // 2.2 times the damage, and not 1.2 times as players do.
    if (explosion && isHero(playerData, PlayerAbility::Grenades)) factor += playerData->passiveAbilityBoost;
    if (mechanical && isHero(playerData, PlayerAbility::RocketTurret)) factor += playerData->passiveAbilityBoost;
  }
  return scaled(damage, factor);
}

// The battle effect's value is a percentage taken off first, and the team's factor then scales
// what is left: 10 seconds with a value of 30 become 7, and with a factor of 0.5 the team gets
// 3.5.
Fixed Frame::GetDashCooldown(uint8_t team) const {
  Fixed cooldown = Config().dashCooldown;
  if (Config().IsBattleEffectActive(BattleEffect::DashAllDay))
    if (auto* effects = assets.find<BattleEffectsConfig>(BattleEffectsConfig::ID))
      cooldown -= effects->value(BattleEffect::DashAllDay) * cooldown / 100;
  return team < MAX_PLAYERS ? cooldown * m_Globals.teamBoosts[team].dashCooldownBoost : cooldown;
}

int Frame::teamScore(int team) const {
  int kills = 0;
  for (const PlayerHolder& holder : players())
    if (holder.team == team) kills += holder.killed;
  return kills;
}

// A tie is a win for neither team, as the comparison is strict. myTeam has to be 0 or 1, which
// also keeps 1 - myTeam a real team number.
bool Frame::CheckWinTDMByTeam(uint8_t myTeam) const {
  return Config().IsTeamGame() && Config().gameType == GameType::HeadHunter && myTeam < 2 &&
         teamScore(myTeam) > teamScore(1 - myTeam);
}

// The map of entries is shared, not cloned, which works because SetPlayerData replaces it. m_Ticks
// isn't copied, so the slots need SetPlayerInput before this frame updates.
void Frame::Copy(const FrameBase& other) {
  FrameBase::Copy(other);
  const Frame& frame = static_cast<const Frame&>(other);
  m_Globals = frame.m_Globals;
  m_PlayerData = frame.m_PlayerData;
}

// Whether rules can work with the values of a frame that came from another device; see Members.h.
static bool isSound(Frame& f) {
  bool isSound = hasOnlyMembers(f.Global(), f.heap);
  for (int index = 0; index < f.entities.words() * 64 && isSound; index++)
    if (f.exists(f.entities.at(index)))
      f.entities.eachType(
          index, [&](int type) { isSound = isSound && isComponentSound(type, f.entities.find(type, index), f.heap); });
  return isSound;
}

void Frame::serializeGame(FrameSerializer& s) {
  // Names are matched to fields by position, so FIELD_NAMES and withFields must agree in order.
  // The fold over the comma runs from left to right, which keeps `at` in step.
  m_Globals.withFields([&s](auto&... fields) {
    auto names = record::names<sizeof...(fields)>(Globals::FIELD_NAMES);
    size_t at = 0;
    ((s.startRecord(names[at++]), serialize(fields, s)), ...);
  });
  if (s.reading() && !s.failed() && !isSound(*this)) s.fail("a value that can't be");
}

// One routine serves both directions, so the order of the calls is the format. Reading fills a map
// of its own, and the early returns leave m_PlayerData as it was.
void Frame::serializePlayers(FrameSerializer& s) {
  PlayerDataMap players;
  if (!s.reading()) players = *m_PlayerData;
  auto count = int32_t(players.size());
  s.value(count);
  auto present = players.begin();
  for (int32_t i = 0; i < count && !s.failed(); i++) {
    int32_t player = s.reading() ? 0 : present->first;
    s.value(player);
    // The cast also catches negative numbers: -1 becomes 4294967295.
    if (uint32_t(player) >= MAX_PLAYERS) return s.fail("an entry of a player without a slot");
    RuntimePlayerData& data = s.reading() ? players[player] : (present++)->second;
    RuntimePlayer entry = data.Player ? *data.Player : RuntimePlayer();
    bool hasData = !data.Data.empty();
    s.value(data.ActorId);
    s.value(hasData);
    if (hasData) serializeCounted<uint16_t>(data.Data, s);
    serialize(entry, s);
    if (s.reading() && !hasOnlyMembers(entry, heap)) return s.fail("an entry with an unknown member");
    if (s.reading()) data.Player = admitted(std::move(entry));
  }
  if (s.reading()) m_PlayerData = std::make_shared<PlayerDataMap>(std::move(players));
}
