/*
 * Gives the device a random token shortly after the first Start and otherwise does nothing. The
 * token itself is the sign of readiness, and it is set before the callback runs, so the callback
 * can read it.
 */
#include "engine/core/Random.h"
#include "engine/core/Static.h"
#include "engine/core/WorkerPool.h"
#include "engine/net/Ciphers.h"
#include "game/services/outside/PushService.h"
#include "game/services/outside/ServiceKeys.h"

using namespace engine;

namespace {

class SilentPush : public PushService, public std::enable_shared_from_this<SilentPush> {
 public:
  void Start(Callback<> gotToken) override {
    // The flag is set even if the service fails, so later calls neither try again nor call back.
    if (std::exchange(isStarted, true) || ServiceFails("push")) return;
    MainThread::Later([me = shared_from_this(), gotToken] {
      me->token = ToHex(SecureRandom(16));
      gotToken();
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

PushService& PushService::Instance() { return push ? *push : *(push = std::make_shared<SilentPush>()); }
void PushService::Use(std::shared_ptr<PushService> other) { push = std::move(other); }
