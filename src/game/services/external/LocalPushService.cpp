/*
 * Creates one random token per object: Start queues the work, and IsReady and Token show the
 * result once it has run.
 */
#include "engine/core/Random.h"
#include "engine/core/Static.h"
#include "engine/core/WorkerPool.h"
#include "engine/net/Ciphers.h"
#include "game/services/external/PushService.h"
#include "game/services/external/ServiceKeys.h"

using namespace engine;

namespace {

// Has a token, but never delivers a message.
class LocalPushService : public PushService, public std::enable_shared_from_this<LocalPushService> {
 public:
  void Start(Callback<> onTokenChanged) override {
    if (isStarted) return;
    isStarted = true;
    // isStarted is already true here, so after a simulated failure later calls don't try again,
    // and the token stays empty.
    if (SimulatesFailure("push")) return;
    MainThread::Later([self = shared_from_this(), onTokenChanged] {
      // Set before the callback, so that it can read the new token: 16 random bytes as hex digits.
      self->token = ToHex(SecureRandom(16));
      onTokenChanged();
    });
  }
  bool IsReady() const override { return !token.empty(); }
  std::string Token() const override { return token; }
  void Subscribe(const std::string&, bool) override {}

 private:
  bool isStarted = false;
  std::string token;
};

}  // namespace

static Static<std::shared_ptr<PushService>> push;

PushService& PushService::Instance() {
  if (!push) push = std::make_shared<LocalPushService>();
  return *push;
}
void PushService::SetInstance(std::shared_ptr<PushService> instance) { push = std::move(instance); }
