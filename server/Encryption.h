#pragma once
#include <memory>
#include <string>

struct ssl_st;
struct ssl_ctx_st;

namespace server {

// Nobody on the way can read what other machines send and hear. No authority vouches for a server of friends: games know it by its
// key, wherever it is called, so whoever takes its place is another server to them.
class Encryption {
 public:
  explicit Encryption(const std::string& key);  // 32 random bytes, in hexadecimal digits
  const std::string& KnownAs() const { return knownAs; }
  std::unique_ptr<ssl_st, void (*)(ssl_st*)> For(int socket) const;

 private:
  std::shared_ptr<ssl_ctx_st> context;
  std::string knownAs;  // "sha256//…": the digest of its public key, as curl wants it
};

}  // namespace server
