/*
 * Signs in to any network by noting it in a set, unless the network's own name is listed as
 * failing. The answer comes later on the main thread, after the set has changed, so IsSignedIn and
 * Proof already agree with it inside the callback.
 */
#include <set>
#include "engine/core/Static.h"
#include "engine/core/WorkerPool.h"
#include "game/profile/UserData.h"
#include "game/profile/server/PracticeProof.h"
#include "game/services/outside/ServiceKeys.h"
#include "game/services/outside/SocialNetwork.h"

using namespace engine;

// Serves both as the key for failing and as the input of the proof.
static std::string NameOf(SocialNetworkID network) { return std::string(EnumNames<SocialNetworkID>::Of(network)); }

namespace {

// Signs in the player of this machine, without asking.
class ThisMachine : public SocialNetwork, public std::enable_shared_from_this<ThisMachine> {
 public:
  void SignIn(SocialNetworkID network, bool, Callback<Outcome> answer) override {
    MainThread::Later([me = shared_from_this(), network, answer] {
      const bool fails = ServiceFails(NameOf(network));
      // A failed attempt doesn't undo an earlier sign-in, and a repeated one changes nothing.
      if (!fails) me->signedIn.insert(network);
      answer(fails ? Outcome::Failed : Outcome::SignedIn);
    });
  }
  bool IsSignedIn(SocialNetworkID network) const override { return signedIn.contains(network); }
  // Made anew at each call, and empty before SignIn has answered or after SignOut.
  std::string Proof(SocialNetworkID network) const override { return IsSignedIn(network) ? PracticeProof(NameOf(network)) : ""; }
  void SignOut(SocialNetworkID network) override { signedIn.erase(network); }

 private:
  std::set<SocialNetworkID> signedIn;
};

}  // namespace

static Static<std::shared_ptr<SocialNetwork>> networks;

SocialNetwork& SocialNetwork::Instance() { return networks ? *networks : *(networks = std::make_shared<ThisMachine>()); }
void SocialNetwork::Use(std::shared_ptr<SocialNetwork> other) { networks = std::move(other); }
