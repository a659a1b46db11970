#include "server/Encryption.h"
#include <openssl/ssl.h>
#include <openssl/x509.h>
#include <charconv>
#include <stdexcept>
#include "engine/net/Ciphers.h"

namespace server {

// Returns fewer bytes if the text contains an invalid digit. A damaged key is then too short, and is refused below.
static engine::Bytes FromHex(const std::string& text) {
  engine::Bytes bytes;
  for (size_t i = 0; i + 1 < text.size(); i += 2) {
    const char *const digits = &text[i], *const end = digits + 2;
    uint8_t byte = 0;
    if (std::from_chars(digits, end, byte, 16).ptr != end) break;
    bytes.push_back(byte);
  }
  return bytes;
}

// Creates a certificate, which TLS requires. The game only checks its key, so name and dates don't matter.
static std::shared_ptr<X509> CreateCertificate(EVP_PKEY* key) {
  constexpr long validity = 100L * 365 * 24 * 3600;  // s
  const std::shared_ptr<X509> certificate(X509_new(), X509_free);
  X509_gmtime_adj(X509_getm_notBefore(certificate.get()), 0);
  X509_gmtime_adj(X509_getm_notAfter(certificate.get()), validity);
  X509_NAME* const name = X509_get_subject_name(certificate.get());
  X509_NAME_add_entry_by_txt(
      name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>("Vexa Road"), /*len=*/-1, /*loc=*/-1, /*set=*/0);
  X509_set_issuer_name(certificate.get(), name);
  const bool isSigned = X509_set_pubkey(certificate.get(), key) && X509_sign(certificate.get(), key, nullptr);
  return isSigned ? certificate : nullptr;
}

Encryption::Encryption(const std::string& key) : context(SSL_CTX_new(TLS_server_method()), SSL_CTX_free) {
  const engine::Bytes secret = FromHex(key);
  const std::shared_ptr<EVP_PKEY> privateKey(
      EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, secret.data(), secret.size()), EVP_PKEY_free);
  const std::shared_ptr<X509> certificate = privateKey ? CreateCertificate(privateKey.get()) : nullptr;
  if (!certificate || SSL_CTX_use_certificate(context.get(), certificate.get()) != 1 ||
      SSL_CTX_use_PrivateKey(context.get(), privateKey.get()) != 1)
    throw std::runtime_error("the server's key is damaged");
  SSL_CTX_set_min_proto_version(context.get(), TLS1_3_VERSION);
  SSL_CTX_set_num_tickets(context.get(), 0);               // the game never resumes a session
  SSL_CTX_clear_mode(context.get(), SSL_MODE_AUTO_RETRY);  // otherwise, endless empty messages would block a thread

  uint8_t* publicKey = nullptr;
  const int publicKeySize = i2d_PUBKEY(privateKey.get(), &publicKey);
  const std::string_view publicKeyBytes(reinterpret_cast<const char*>(publicKey), size_t(publicKeySize));
  fingerprint = "sha256//" + engine::ToBase64(engine::Sha256(publicKeyBytes));
  OPENSSL_free(publicKey);
}

std::unique_ptr<SSL, void (*)(SSL*)> Encryption::NewConnection(int socket) const {
  std::unique_ptr<SSL, void (*)(SSL*)> connection(SSL_new(context.get()), SSL_free);
  if (connection) SSL_set_fd(connection.get(), socket);
  return connection;
}

}  // namespace server
