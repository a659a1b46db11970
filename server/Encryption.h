#pragma once
#include <memory>
#include <string>

struct ssl_st;
struct ssl_ctx_st;

namespace server {

// Encrypts the traffic with other machines. A private server has no certificate from an authority: games identify it by its key,
// whatever its address, so an impostor with another key is a different server to them.
class Encryption {
 public:
  // key: 32 random bytes, in hexadecimal digits. Throws std::runtime_error if it is invalid.
  explicit Encryption(const std::string& key);
  const std::string& Fingerprint() const { return fingerprint; }
  // Returns a connection whose handshake is still to come; null if memory is short.
  std::unique_ptr<ssl_st, void (*)(ssl_st*)> NewConnection(int socket) const;

 private:
  std::shared_ptr<ssl_ctx_st> context;
  std::string fingerprint;  // "sha256//…", the digest of the public key in curl's format
};

}  // namespace server
