#pragma once
// What every reply of the game server has: a result code, and what became of the commands that came with the request.

#include <limits>
#include <map>
#include <optional>
#include <string>

#include "tools/names/Fields.h"

namespace Corvane::Core {

// The codes that all games share. Other codes are in QV::Server::DatabaseErrorCodes, or unknown to this program.
enum class DatabaseResult : int32_t {
  None = std::numeric_limits<int32_t>::min(),  // no server sends it
  Success = 1,
  AccountUsedOnOtherDevice = 1020,
  BadToken = 3000,
  OldClientVersion = 3001,
  InAppValidationFailed = 4050,
  InAppValidationReceiptAlreadyUsed = 4051,
  InAppValidationWrongProductId = 4052,
  NameAlreadyTaken = 4072,
  PlayerBanned = 4079,
  InAppValidationServerNotResponding = 4131,
  AllianceNameAlreadyTaken = 4133,
  Maintenance = 4156,
  ThroughputException = 9999,
};
std::string nameOf(DatabaseResult result);  // its number, if it has no name

struct DatabaseBufferResult {
  DatabaseResult id = DatabaseResult::None;
  FIELDS(id)
};

// The base of all replies of the game server. A reply with further keys is derived from it:
//
//   struct HeroesDataResult : DatabaseResultObject {
//     HeroesDataRaw heroes;
//     REPLY(DatabaseResultObject, heroes)
//   };
struct DatabaseResultObject {
  DatabaseResult id = DatabaseResult::None;  // still None after reading: the text was no reply
  std::string error;                         // the server's reason, for developers
  std::map<std::string, std::string> data;
  std::optional<std::map<std::string, DatabaseBufferResult>> processedBuffers;  // by the ids of the buffers
};

#define REPLY(Base, ...) \
  using Extends = Base;  \
  FIELDS(__VA_ARGS__)

}  // namespace Corvane::Core
