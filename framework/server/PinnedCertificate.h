#pragma once
#include <string>

struct ssl_ctx_st;

namespace Corvane::Core {

// Lets this context connect only to a server that shows this certificate (PEM or DER); who signed it doesn't matter.
// The text must live as long as the context.
void acceptOnly(ssl_ctx_st& context, const std::string& certificate);

}  // namespace Corvane::Core
