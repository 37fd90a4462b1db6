/*
 * Replaces OpenSSL's own check of the server's certificate with a comparison: acceptOnly()
 * registers isPinned(), which the handshake calls. Both certificates are brought into DER first,
 * so a pin in PEM matches too.
 */
#include "framework/server/PinnedCertificate.h"

#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>

namespace Corvane::Core {

static std::string derOf(X509* certificate) {
  unsigned char* bytes = nullptr;
  int size = certificate ? i2d_X509(certificate, &bytes) : 0;
  std::string der(reinterpret_cast<char*>(bytes), size_t(std::max(size, 0)));
  OPENSSL_free(bytes);
  return der;
}

static std::string derOf(const std::string& text) {
  BIO* memory = BIO_new_mem_buf(text.data(), int(text.size()));
  X509* certificate = PEM_read_bio_X509(memory, nullptr, nullptr, nullptr);
  if (!certificate) {
    (void)BIO_reset(memory);
    certificate = d2i_X509_bio(memory, nullptr);
    ERR_clear_error();  // or the connection would take this failure for its own
  }
  std::string der = derOf(certificate);
  X509_free(certificate);
  BIO_free(memory);
  return der;
}

static int isPinned(X509_STORE_CTX* offered, void* certificate) {
  std::string pinned = derOf(*static_cast<const std::string*>(certificate));
  // Text that can't be read and a certificate that is missing both give an empty string. Without
  // the first condition, these two would count as equal.
  return !pinned.empty() && derOf(X509_STORE_CTX_get0_cert(offered)) == pinned;
}

void acceptOnly(SSL_CTX& context, const std::string& certificate) {
  SSL_CTX_set_cert_verify_callback(&context, isPinned, const_cast<std::string*>(&certificate));
}

}  // namespace Corvane::Core
