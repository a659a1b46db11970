/*
 * Plays the back end inside the game: sign-ins ignore passwords and tokens, and requests that take
 * an answer get success or one fixed error. Answers go through MainThread::Later, and whether the
 * service fails is looked up when the answer is given, not when the request is made. All it
 * remembers is the current player, which sign-ins set and Forget clears.
 */
#include "core/QuonLog.h"
#include "engine/core/Frame.h"
#include "engine/core/Static.h"
#include "engine/core/WorkerPool.h"
#include "game/services/outside/BackEnd.h"
#include "game/services/outside/ServiceKeys.h"

using namespace engine;

namespace {

class LocalBackEnd : public BackEnd, public std::enable_shared_from_this<LocalBackEnd> {
 public:
  bool IsSignedIn() const override { return !player.empty(); }
  void SignInWithID(const std::string& customID, SignedIn answer) override { Enter("id " + customID, answer); }
  void SignInWithFacebook(const std::string&, SignedIn answer) override { Enter("network", answer); }
  void SignInWithEmail(const std::string& email, const std::string&, SignedIn answer) override { Enter("mail " + email, answer); }
  void AddPassword(const std::string&, const std::string&, const std::string&, Done answer) override { Later(answer); }
  void SetDisplayName(const std::string&) override {}
  void Link(Account, const std::string&, bool, Done answer) override { Later(answer); }
  void Unlink(Account, const std::string&, Done answer) override { Later(answer); }
  void AddServiceID(const std::string&, const std::string&) override {}
  void RegisterPush(const std::string&, Done answer) override { Later(answer); }
  void WriteEvent(const std::string& name, const Value& body, Done answer) override {
    // Logged at once, so the line appears even if the answer is then the error.
    QuonLog::Log("Back end: " + name + " " + WriteJson(body), QuonLog::Importance::EditorOnly);
    Later(answer);
  }
  void Forget() override { player.clear(); }

 private:
  // The prefix in the name keeps the kinds of sign-in apart: the ID "7" makes the player "id 7".
  void Enter(const std::string& as, SignedIn answer) {
    // Holding the object keeps it alive until the answer, even if Use replaces it meanwhile. A
    // failure leaves an earlier player in place.
    MainThread::Later([me = shared_from_this(), as, answer] {
      if (const Error* error = Failure()) return answer(nullptr, error);
      me->player = as;
      // Lives only during the callback, which must copy what it wants to keep.
      const SignIn result{as};
      answer(&result, nullptr);
    });
  }
  static void Later(Done answer) {
    MainThread::Later([answer] { answer(Failure()); });
  }
  static const Error* Failure() {
    static const Error outOfReach{503, 0, "the service is out of reach", {}};
    return ServiceFails("backEnd") ? &outOfReach : nullptr;
  }
  std::string player;
};

}  // namespace

static Static<std::shared_ptr<BackEnd>> backEnd;

BackEnd& BackEnd::Instance() { return backEnd ? *backEnd : *(backEnd = std::make_shared<LocalBackEnd>()); }
void BackEnd::Use(std::shared_ptr<BackEnd> other) { backEnd = std::move(other); }
