#pragma once
namespace Corvane::Core {

// The server has refused some of the commands that were sent to it: what they did here didn't happen there.
struct CommandsRefused {};

}  // namespace Corvane::Core
