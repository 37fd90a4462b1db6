#pragma once
namespace Corvane::Core {

// The server has refused some of the commands that were sent to it: what they changed on the device hasn't changed on
// the server.
struct CommandsRefused {};

}  // namespace Corvane::Core
