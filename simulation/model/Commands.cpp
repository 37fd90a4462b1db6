#include "simulation/model/Commands.h"

#include "lockstep/state/WireForms.h"
#include "simulation/model/RuntimeConfig.h"

// The number of SpawnCommand, the first type in `Command`. 1 and 2 belong to no command of the game.
static constexpr size_t FIRST_NUMBER = 3;

template <class C> static constexpr size_t place = [] {
  return []<class... Cs>(std::variant<Cs...>*) {
    size_t at = 0, found = 0;
    ((std::is_same_v<C, Cs> ? found = at : 0, at++), ...);
    return found;
  }(static_cast<Command*>(nullptr));
}();

void DoAbilityCommand::Serialize(FrameSerializer& s) {
  auto byte = static_cast<uint8_t>((abilityIndex & 0x7f) | (doAbility ? 0x80 : 0));
  s.value(byte);
  abilityIndex = int8_t(byte & 0x7f);
  doAbility = byte & 0x80;
}

bool isDebugCommand(const Command& command) { return command.index() >= place<DebugShootMeCommand>; }

CommandFactories::CommandFactories(const RuntimeConfig& config)
    : m_Respawn(config.AllowRespawn()), m_FriendlyHero(config.gameType == GameType::Survival) {}

uint16_t CommandFactories::number(const Command& command) const {
  size_t index = command.index();
  if ((index == place<RespawnCommand> && !m_Respawn) || (index == place<SpawnFriendlyHeroCommand> && !m_FriendlyHero))
    return 0;
  size_t missing =
      (index > place<RespawnCommand> && !m_Respawn) + (index > place<SpawnFriendlyHeroCommand> && !m_FriendlyHero);
  return uint16_t(FIRST_NUMBER + index - missing);
}

std::vector<uint8_t> CommandFactories::write(const Command& command) const {
  return written([&](FrameSerializer& s) {
    uint16_t type = number(command);
    s.value(type);
    std::visit([&s](auto fields) { serialize(fields, s); }, command);
  });
}

std::optional<Command> CommandFactories::read(std::span<const uint8_t> data) const {
  std::optional<Command> result;
  std::string error = readFrom(data, [&](FrameSerializer& s) {
    uint16_t type = 0;
    s.value(type);
    [&]<class... Cs>(std::variant<Cs...>*) {
      ((!result && type != 0 && number(Cs{}) == type ? void(result.emplace(Cs{})) : void()), ...);
    }(static_cast<Command*>(nullptr));
    if (result) std::visit([&s](auto& fields) { serialize(fields, s); }, *result);
  });
  return error.empty() ? result : std::nullopt;
}
