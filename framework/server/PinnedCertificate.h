#pragma once
#include <string>

struct ssl_ctx_st;

namespace Corvane::Core {

// Connections of this context talk only to whoever shows this certificate (PEM or DER), whoever signed it. The text
// must live as long as the context.
void acceptOnly(ssl_ctx_st& context, const std::string& certificate);

}  // namespace Corvane::Core
