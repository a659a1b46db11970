/*
 * Keeps the set of networks to which the player is signed in. SignIn adds to it later on the main
 * thread, SignOut removes from it at once, and Proof gives a text only for a network in the set.
 * The set lives as long as the object and isn't stored.
 */
#include <set>
#include "engine/core/Static.h"
#include "engine/core/WorkerPool.h"
#include "game/profile/UserData.h"
#include "game/profile/server/LocalAccountProof.h"
#include "game/services/external/ServiceKeys.h"
#include "game/services/external/SocialNetwork.h"

using namespace engine;

// Serves both as the entry to look for in the list of failing services and as the input of
// LocalAccountProof, so renaming an enum value affects both.
static std::string NameOf(SocialNetworkID network) { return std::string(EnumNames<SocialNetworkID>::Of(network)); }

namespace {

// Signs in the player of this machine, without asking.
class LocalSocialNetwork : public SocialNetwork, public std::enable_shared_from_this<LocalSocialNetwork> {
 public:
  void SignIn(SocialNetworkID network, Prompt, Callback<Outcome> callback) override {
    MainThread::Later([self = shared_from_this(), network, callback] {
      const bool fails = SimulatesFailure(NameOf(network));
      // Inserted before the callback, which can then get the proof at once. A failure leaves an
      // earlier sign-in in place.
      if (!fails) self->signedIn.insert(network);
      callback(fails ? Outcome::Failed : Outcome::SignedIn);
    });
  }
  bool IsSignedIn(SocialNetworkID network) const override { return signedIn.contains(network); }
  std::string Proof(SocialNetworkID network) const override {
    return IsSignedIn(network) ? LocalAccountProof(NameOf(network)) : "";
  }
  void SignOut(SocialNetworkID network) override { signedIn.erase(network); }

 private:
  std::set<SocialNetworkID> signedIn;
};

}  // namespace

static Static<std::shared_ptr<SocialNetwork>> currentInstance;

SocialNetwork& SocialNetwork::Instance() {
  if (!currentInstance) currentInstance = std::make_shared<LocalSocialNetwork>();
  return *currentInstance;
}
void SocialNetwork::SetInstance(std::shared_ptr<SocialNetwork> instance) { currentInstance = std::move(instance); }
