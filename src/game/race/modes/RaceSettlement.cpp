#include "game/race/modes/RaceSettlement.h"
#include "engine/core/Workers.h"
#include "engine/storage/Settings.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/store/DCase.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/missions/MissionProgressData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/modes/DChainEvent.h"
#include "game/race/modes/DChallenge.h"
#include "game/race/modes/DMission.h"
#include "game/race/modes/DVersus.h"
#include "game/race/session/LevelGoalCheck.h"
#include "toolkit/framework/Spinner.h"

using engine::Static, engine::Then, engine::Value;

namespace {

constexpr const char* key = "raceSettlement";  // on the device, and of the receipt on the server
enum Step { None, Result, Case, Cash };

Static<int> stepToTell;                       // by the call that starts now; Sign gives it the receipt for that
Static<std::vector<Row<DServerCall>>> calls;  // that had a receipt; most have been answered
Static<bool> isCompleting;                    // what is left of a race is being told
Static<bool> hasToldTheResult;                // the profile doesn't know yet what came of it

// Not those whose errors lead the player elsewhere: they never answer.
bool IsCalling() {
  std::erase_if(calls, [](Row<DServerCall> call) { return call->CanStartCall(); });
  return !calls.empty();
}

Value Read(const std::string& text) {  // none: nobody can read it
  try {
    return text.empty() ? Value() : engine::ReadJson(text);
  } catch (const std::invalid_argument&) {
    return {};
  }
}

// ---- what the device keeps

// The last race of each player that the device has known: what somebody else has won, or the same on another server, waits until
// they are back.
Value::List KeptOfAll() {
  const Value races = Read(Storage::Get(key, ""));
  return races.IsMap() ? Value::List{races} : races.AsList();  // earlier versions kept a single one
}
bool IsOfPlayer(const Value& race) {
  const bool isHere = !race.Has("server") || race["server"].AsText() == Storage::ServerSettings().LastingAddress();
  return isHere && race["user"].AsLong() == Storage::User().UserID();
}
Value Kept() {  // none: nothing is
  const Value::List races = KeptOfAll();
  const auto found = std::ranges::find_if(races, IsOfPlayer);
  return found == races.end() ? Value() : *found;
}
void Keep(const Value& race) {
  constexpr size_t most = 10;  // some never come back
  Value::List races = KeptOfAll();
  if (!std::erase_if(races, IsOfPlayer) && !race.IsMap()) return;
  if (race.IsMap()) races.push_back(race);
  if (races.size() > most) races.erase(races.begin());
  if (races.empty()) Storage::Delete(key);
  else Storage::Set(key, engine::WriteJson(races));
}
void Note(const std::string& race, int64_t step) {  // it is done
  Value kept = Kept();
  if (!kept.IsMap() || kept["results"]["raceID"].AsText() != race) return;
  kept.Set("step", std::max(step, kept["step"].AsLong()));
  Keep(kept);
}

// ---- what it has won

// What counts for missions only once the server has taken the result. The server adds it as it does so, for the game may have been
// closed by then; if it wasn't, the mode adds the same here. place: from 1
Value MissionsGained(Row<DGameMode> mode, Row<DRace> race, int place) {
  using Goal = DMission::eGoalCondition;
  UserMissionsData& missions = Storage::User().MissionsData();
  MissionProgressData done = MissionProgressData::FromRace(race);
  done.DamageReceived = LevelGoalCheck::PlayerDamageTaken();
  const bool isWon = LevelGoalCheck::DidWinRace();
  Value gained = missions.Foresee([&] {
    if (const Row<DChallenge> challenge = dynamic_cast<DChallenge*>(mode.Get())) return challenge->UpdateMissionProgress(done);
    if (isWon && Progress().wasLastRaceFirstWin) missions.IncrementMissionProgress(Goal::WinRace, done);
    const Row<DVersus> versus = dynamic_cast<DVersus*>(mode.Get());
    const engine::Shared<VersusInfo> state = versus ? versus->GetInfo() : nullptr;
    if (const int64_t points = state ? state->PointsFor(place) : 0; points > 0)
      missions.IncrementMissionProgress(Goal::VersusPoints, float(points), done);
  });
  const Row<DMission> own = dynamic_cast<DMission*>(mode.Get());
  if (own && isWon && own->IsDoneByWinning()) UserMissionsData::AddGain(gained, *own->currentMissionData, 1, done.UserCarData);
  return gained;
}

// As the results will show it. What else endless races pay comes with the result.
int CashOf(Row<DGameMode> mode, Row<DRace> race) {
  const eGameMode kind = Progress().eGameMode;
  const bool isEndless = race->IsModeEndlessTakedown() || race->IsModeEndlessDistance();
  if (kind == eGameMode::Training || (isEndless && kind != eGameMode::Challenge)) return 0;
  if (kind != eGameMode::Challenge && kind != eGameMode::Versus && !LevelGoalCheck::DidWinRace()) return 0;
  int bonus = 0;
  std::string text;
  if (!isEndless) mode->GetRaceBonuses(race, bonus, text, Progress().wasLastRaceFirstWin);
  return DChainEvent::GetBonusForRace() + std::max(bonus, 0);
}

// ---- what is left to be told

// Calls that start while it lives tell this step.
struct Telling {
  explicit Telling(Step step) { stepToTell = step; }
  ~Telling() { stepToTell = None; }
};

// The steps before the cash. Only versus races win a case by it: the server itself keeps those of a series.
bool IsCashNext(const Value& kept) { return kept["step"].AsLong() >= (kept["versus"].IsText() ? Case : Result); }
bool IsComplete(const Value& kept) { return kept["step"].AsLong() >= Cash || (IsCashNext(kept) && !kept["cash"].AsLong()); }

// No answer came, or the server itself has failed. Anything else is its decision.
bool IsUndecided(int error) {
  static constexpr int failures[] = {
      ErrorCode::UNKNOWN_ERROR, ErrorCode::DATABASE_UPDATING, ErrorCode::UNHANDLED_ERROR_EIGHT, ErrorCode::UNHANDLED_ERROR_ELEVEN};
  return ErrorCode::IsOfGame(error) || std::ranges::count(failures, error);
}

bool IsOwed() {
  const Value kept = Kept();
  return kept.IsMap() && !IsComplete(kept);
}

void TellNext() {  // the step that is missing
  const Value kept = Kept();
  const int64_t step = kept["step"].AsLong();
  if (kept.IsMap() && step < Result) {
    const Telling theResult(Result);
    hasToldTheResult = true;
    return Data_Common::ServerCalls().Item(kept["call"].AsText())->Call(kept["results"].AsMap());
  }
  if (!IsCashNext(kept)) {
    const Row<DVersus> versus = Data_Gameplay::Versus().Item(kept["versus"].AsText());
    if (versus && RaceSettlement::AskForCase(*versus, nullptr, false, kept["place"].AsInt())) return;
    Note(kept["results"]["raceID"].AsText(), Case);
  }
  if (kept["cash"].AsLong() && step < Cash) return RaceSettlement::SendCash(kept["cash"].AsInt(), {});
  Keep(nullptr);
  if (std::exchange(hasToldTheResult.value, false)) Storage::User().RefreshUserInfo(true, {});
}
// The server answers, but never to what it is told of that race. Better its winnings are lost than that no race can start any more.
bool IsHopeless() {
  Value kept = Kept();
  if (!kept.IsMap()) return false;
  kept.Set("tries", kept["tries"].AsLong() + 1);
  Keep(kept);
  return kept["tries"].AsLong() > 5;
}
void GoOn() {
  TellNext();
  if (!IsCalling()) isCompleting = false;  // nothing is left, or the call wasn't let out: then the next visit at home tries again
}
// The player's profile, as the server has it, holds the last receipt: what it says need not be told again.
void GoOnFrom(Row<DServerCall> profile, int error) {
  if (error != ErrorCode::SUCCESS) {
    isCompleting = false;
    return;
  }
  const Value receipt = Read(profile->GetData()["data"][key].AsText());
  Note(receipt["race"].AsText(), receipt["step"].AsLong());
  if (IsHopeless()) {
    engine::LogError("What the last race has won can't be told to the server");
    Keep(nullptr);
  }
  GoOn();
}

}  // namespace

void RaceSettlement::SendResult(Row<DServerCall> call, Value::Map results, const delegateLoaded& answer) {
  const Row<DGameMode> mode = Progress().currentGameMode;
  const Row<DRace> race = Progress().currentRace;
  if (mode && race && Progress().IsServerAwareOfRace()) {
    Storage::User().MissionsData().GetMissionsData(results);  // whoever plays next has missions of their own here
    if (Value gained = MissionsGained(mode, race, results["finishPosn"].AsInt()); gained.IsMap())
      results["missionsGained"] = gained;
    Value kept = Value::Map{{"server", Storage::ServerSettings().LastingAddress()}, {"user", Storage::User().UserID()},
        {"call", call->id}, {"results", results}, {"step", int(None)}, {"cash", CashOf(mode, race)},
        {"place", LevelGoalCheck::PlayerPlacementAtEnd()}};
    if (Progress().eGameMode == eGameMode::Versus && !LevelGoalCheck::DidQuitRace()) kept.Set("versus", mode->id);
    Keep(kept);
    engine::Settings::Save();  // before the server counts it
  }
  UI::Spinner::Show(false, nullptr);  // until the results are there
  const Telling theResult(Result);
  call->Call(std::move(results), answer);
}

static bool Ask(DGameMode& mode, Row<DRace> race, bool firstWin, int position) {
  // Without a free slot a versus race still gives its case: the player is asked what is to become of it.
  const bool lacksSlot = mode.GameMode() == eGameMode::Versus && position > 0 && Storage::User().CaseData().AreAllCaseSlotsFull();
  if (!lacksSlot && !mode.WouldWinningGiveCase(race, firstWin, position)) return false;
  eCaseType caseType = eCaseType::None;
  Row<DCase> specificCase;
  mode.GetRewardCaseData(race, firstWin, position, caseType, specificCase);
  const Telling theCase(Case);
  if (caseType != eCaseType::None && !DCase::IsInstantCase(caseType)) {
    mode.SetPendingCase(caseType);
    return true;
  }
  if (caseType != eCaseType::None) specificCase = DCase::GetCase(caseType);
  if (specificCase) mode.SetPendingCase(specificCase);
  return bool(specificCase);
}
bool RaceSettlement::IsResultWaiting() {
  const Value kept = Kept();
  return kept.IsMap() && kept["step"].AsLong() < Result;
}

bool RaceSettlement::AskForCase(DGameMode& mode, Row<DRace> race, bool firstWin, int position) {
  const bool isAsked = Ask(mode, race, firstWin, position);
  if (!isAsked) Note(Kept()["results"]["raceID"].AsText(), Case);
  return isAsked;
}

void RaceSettlement::SendCash(int cash, const delegateLoaded& answer) {
  if (Value kept = Kept(); kept.IsMap() && !IsCashNext(kept)) {
    // A step before it had no answer, and perhaps the server has done it. It is asked at home, or when the next race is to start:
    // here the results need the profile as it is.
    kept.Set("cash", cash);
    Keep(kept);
    return answer(nullptr, ErrorCode::SUCCESS);
  }
  if (cash < 1) Keep(nullptr);
  const Telling theCash(Cash);
  Storage::User().InventoryData().SendRewardsToServer(Data_Common::CurrencyRewards().Cash(), cash, answer);
}

void RaceSettlement::Complete() {
  if (IsCalling()) return;
  isCompleting = IsOwed();  // it may still say so of a call whose error has led the player here
  if (!isCompleting) return Keep(nullptr);
  Storage::User().RefreshUserInfo(true, Then(&GoOnFrom));
}

bool RaceSettlement::IsTelling() { return isCompleting || IsCalling(); }
bool RaceSettlement::IsSettled() { return !IsTelling() && !IsOwed(); }

engine::Routine RaceSettlement::Settle() {
  while (IsTelling()) co_await engine::NextFrame();
  if (IsOwed()) Complete();
  while (IsTelling()) co_await engine::NextFrame();
}

// ---- receipts

void RaceSettlement::Sign(DServerCall& by, Value& call) {
  const int step = std::exchange(stepToTell.value, None);
  const Value kept = step ? Kept() : Value();
  if (!kept.IsMap()) return;
  call.EditMap()["data"].Set(key, engine::WriteJson(Value::Map{{"race", kept["results"]["raceID"]}, {"step", step}}));
  calls.push_back(&by);
}

void RaceSettlement::OnAnswer(const Value& call, int error) {
  const Value receipt = Read(call["data"][key].AsText());
  if (receipt.IsNone()) return;
  const bool isUndecided = IsUndecided(error);
  if (error == ErrorCode::SUCCESS || (!isUndecided && receipt["step"].AsLong() > Result))
    Note(receipt["race"].AsText(), receipt["step"].AsLong());
  else if (!isUndecided) Keep(nullptr);  // the race doesn't count
  if (!isCompleting) return;
  if (!isUndecided) return engine::MainThread::Later(GoOn);
  isCompleting = false;
  if (!ErrorCode::IsOfGame(error)) ShowUnhandledError("", error, nullptr, {});  // of the others the call itself tells
}
