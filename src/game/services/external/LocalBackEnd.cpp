/*
 * Answers back-end calls without a network: results go through MainThread::Later, so a callback
 * never runs inside the call that was given it. The three ways to sign in each build an account
 * name and share SignInAs, which keeps it in `player`, the only state. A simulated failure turns
 * the success of every callback into the same error.
 */
#include "core/QuonLog.h"
#include "engine/core/Frame.h"
#include "engine/core/Static.h"
#include "engine/core/WorkerPool.h"
#include "game/services/external/BackEnd.h"
#include "game/services/external/ServiceKeys.h"

using namespace engine;

namespace {

// Signs in every player, and stores nothing, see BackEnd.h.
class LocalBackEnd : public BackEnd, public std::enable_shared_from_this<LocalBackEnd> {
 public:
  // ---- signing in
  bool IsSignedIn() const override { return !player.empty(); }
  // The prefix keeps the kinds of account apart and `player` non-empty: even an empty customID
  // gives "id ", which counts as signed in.
  void SignInWithID(const std::string& customID, SignInCallback callback) override { SignInAs("id " + customID, callback); }
  void SignInWithFacebook(const std::string&, SignInCallback callback) override { SignInAs("network", callback); }
  void SignInWithEmail(const std::string& email, const std::string&, SignInCallback callback) override {
    SignInAs("mail " + email, callback);
  }
  void Forget() override { player.clear(); }

  // ---- functions that only report success
  void AddPassword(const std::string&, const std::string&, const std::string&, DoneCallback callback) override { Later(callback); }
  void SetDisplayName(const std::string&) override {}
  void Link(Account, const std::string&, DoneCallback callback) override { Later(callback); }
  void Unlink(Account, const std::string&, DoneCallback callback) override { Later(callback); }
  void AddServiceID(const std::string&, const std::string&) override {}
  void RegisterPush(const std::string&, DoneCallback callback) override { Later(callback); }
  void WriteEvent(const std::string& name, const Value& body, DoneCallback callback) override {
    QuonLog::Log("Back end: " + name + " " + WriteJson(body), QuonLog::Importance::EditorOnly);
    Later(callback);
  }

 private:
  void SignInAs(const std::string& account, SignInCallback callback) {
    // The captured pointer keeps this object alive until the callback has run, even if SetInstance
    // replaces it meanwhile.
    MainThread::Later([self = shared_from_this(), account, callback] {
      // On failure `player` stays as it was, so an earlier sign-in remains in force.
      if (const Error* error = SimulatedError()) return callback(nullptr, error);
      self->player = account;
      // Exists only during the callback, which must copy what it wants to keep.
      const SignIn result{account};
      callback(&result, nullptr);
    });
  }
  static void Later(DoneCallback callback) {
    MainThread::Later([callback] { callback(SimulatedError()); });
  }
  // Returns null, unless assets/services.json lists the back end as failing.
  static const Error* SimulatedError() {
    // Static, because callbacks get a pointer to it after this function has returned.
    static const Error outOfReach{.status = 503, .code = 0, .message = "the service is unavailable", .details = {}};
    return SimulatesFailure("backEnd") ? &outOfReach : nullptr;
  }
  std::string player;
};

}  // namespace

static Static<std::shared_ptr<BackEnd>> backEnd;

BackEnd& BackEnd::Instance() {
  if (!backEnd) backEnd = std::make_shared<LocalBackEnd>();
  return *backEnd;
}
void BackEnd::SetInstance(std::shared_ptr<BackEnd> instance) { backEnd = std::move(instance); }
