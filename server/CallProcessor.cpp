#include "server/CallProcessor.h"
#include <ctime>
#include "engine/core/Log.h"
#include "engine/net/Ciphers.h"
#include "game/profile/server/WireFormat.h"
#include "server/CallGroup.h"
#include "server/Text.h"
#include "server/Transaction.h"

namespace server {

static Value ErrorObject(int code, const std::string& message) { return Value::Map{{"error", code}, {"message", message}}; }

std::string CallProcessor::ErrorReply(int code, const std::string& message) {
  return engine::WriteJson(ErrorObject(code, message));
}

std::string CallProcessor::Process(const Request& request) {
  try {
    return ProcessWithRetries(request);
  } catch (const Refusal& refusal) {
    engine::LogInfo(
        "Game server: " + request.name + " refused with error " + std::to_string(refusal.code) + ": " + Printable(refusal.what()));
    Value error = ErrorObject(refusal.code, refusal.what());
    if (!refusal.extra.IsNone()) error.Set("result", Value::Map{{"extra", refusal.extra}});
    return engine::WriteJson(error);
  } catch (const std::exception& e) {
    engine::LogError("Game server: " + request.name + " failed: " + Printable(e.what()));
    return ErrorReply(ErrorCode::UNKNOWN_ERROR, e.what());
  }
}

// Processes a call, and repeats this if another call, perhaps from the player's other device, has changed the same data meanwhile.
std::string CallProcessor::ProcessWithRetries(const Request& request) {
  constexpr int maxAttempts = 20;
  for (int attempt = 1; attempt <= maxAttempts; ++attempt) {
    // Retries run one at a time, otherwise calls that change the same data would outdate each other endlessly.
    std::unique_lock retryLock(retryMutex, std::defer_lock);
    if (attempt > 1) retryLock.lock();
    try {
      return ProcessOnce(request);
    } catch (const Transaction::Outdated&) {}
  }
  throw std::runtime_error("too many conflicting changes");
}

std::string CallProcessor::ProcessOnce(const Request& request) {
  Transaction transaction(state);
  // Each call is sealed differently, so identical bytes mean that the game repeats a call whose response got lost.
  const std::string digest = engine::ToHex(engine::Md5(request.name + '/' + request.body));
  if (!request.session.empty() && transaction.ResumeSession(request.session)) {
    const std::string storedReply = transaction.StoredReply(digest);
    if (!storedReply.empty()) return storedReply;
  }

  Call call{.name = request.name,
      .now = std::time(nullptr) + clockOffset,
      .transaction = transaction,
      .session = request.session,
      .device = transaction.Device(),
      .address = request.address,
      .caller = request.caller,
      .isTrusted = trustsPlayers};
  DailyLimit* const dailyLimit = LimitFor(call.name);
  if (dailyLimit) dailyLimit->Check(request.caller);
  RunHandler(call, request.body);
  // Only now is it known whether the call creates a player. A refusal discards the new account.
  const bool isNewPlayer = call.isNewPlayer;
  if (isNewPlayer) newPlayers.Check(request.caller);

  const std::string reply = CommitAndReply(call, digest);
  if (isNewPlayer) newPlayers.Add(request.caller);
  if (dailyLimit) dailyLimit->Add(request.caller);
  return reply;
}

DailyLimit* CallProcessor::LimitFor(const std::string& call) {
  if (call == "storePurchase") return &payments;
  return call == "raceSaveGhost" ? &recordings : nullptr;
}

// Returns true if the parameters aren't too deeply nested to be stored in the player's document, and their integers are exact.
static bool IsSane(const Value& value, int maxDepth = 50) {
  constexpr double maxExactInteger = 0x1p53;  // above it, a double can't hold every integer
  const double number = value.AsDouble();     // 0 for maps, lists and texts
  if (maxDepth <= 0 || std::abs(number) > maxExactInteger) return false;
  const auto isSane = [=](const Value& child) { return IsSane(child, maxDepth - 1); };
  return std::ranges::all_of(value.AsList(), isSane) &&
      std::ranges::all_of(value.AsMap(), isSane, [](auto& member) -> const Value& { return member.second; });
}

// Decrypts and checks the parameters.
static Value OpenParameters(const std::string& body, const std::string& session) {
  // Limits the number of values, which commas separate. A megabyte of empty lists would take 50 MB of memory, and half a second.
  constexpr size_t maxCommas = 20'000;
  Value parameters;
  try {
    parameters = WireFormat::Open(body, session, maxCommas);
  } catch (const std::invalid_argument&) {}  // invalid Base64: there are no parameters
  if (!parameters.IsMap() || !IsSane(parameters)) throw Refusal(ErrorCode::PARSE_SERVER_DATA_FAILURE, "invalid parameters");
  return parameters;
}

void CallProcessor::RunHandler(Call& call, const std::string& body) {
  const CallGroup::Handler handler = CallGroup::Find(call.name);
  if (!handler) throw Refusal(ErrorCode::UNKNOWN_ERROR, "unknown call: " + call.name);
  // "sessionInit" finds the player by the device that it names, and "sessionLatencyTest" works without a player.
  if (call.name != "sessionInit" && call.name != "sessionLatencyTest") LoadPlayer(call);
  call.parameters = OpenParameters(body, call.session);
  if (!call.account.IsNone()) CallGroup::BeforeCall(call);
  handler(call);
}

// Loads the account of the session's player. The session alone decides who the player is.
void CallProcessor::LoadPlayer(Call& call) {
  if (call.device.empty()) throw Refusal(ErrorCode::SERVER_REQUIRES_INIT, "unknown session");
  call.account = call.transaction.Account(call.transaction.AccountOf(call.device));
  const bool worksWithoutPlayer = call.name.starts_with("session");
  if (!worksWithoutPlayer) call.RequirePlayer();
  if (call.account.IsNone()) return;

  const bool isOnOtherDevice = call.account["device"].AsText() != call.device;
  const bool switchesDevice = call.name == "sessionActive";  // continues the game on this device
  if (isOnOtherDevice && !switchesDevice) throw Refusal(ErrorCode::SESSION_INACTIVE, "the player is logged in on another device");
}

// Encrypts the response, and adds what the game needs to read it.
static std::string SealReply(Call& call) {
  // These further members are needed: the game would unwrap a response whose only member is an object.
  call.response.Set("status", "ok");
  call.response.Set("time", call.now);
  Value envelope = Value::Map{};
  if (call.name == "sessionInit") envelope.Set("s", Value::Map{{"s", call.session}});
  envelope.Set("p", WireFormat::Seal(call.response, call.session));
  return engine::WriteJson(envelope);
}

std::string CallProcessor::CommitAndReply(Call& call, const std::string& digest) {
  if (const int64_t id = call.PlayerId()) {
    call.transaction.SetAccount(id, std::move(call.account));
    // The game sends this version back when its next session starts, which shows whether the game has missed changes.
    call.response.Set("profileVersion", call.transaction.VersionOf(id));
  }
  const std::string reply = SealReply(call);
  if (!call.transaction.HasChanged()) return reply;

  try {
    const bool canBeRepeated = call.name.starts_with("session");  // repeating session calls does no harm
    const auto storing = call.name == "sessionInit" ? Transaction::Storing::Optional : Transaction::Storing::Required;
    call.transaction.Commit(canBeRepeated ? "" : digest, reply, storing);
  } catch (const Database::Error& e) {
    engine::LogError(std::string("Game server: ") + e.what());
    throw Refusal(ErrorCode::SERVER_BUSY, e.IsDiskFull() ? ErrorCode::diskFull : ErrorCode::notWritable);
  }
  return reply;
}

}  // namespace server
