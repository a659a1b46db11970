#include "game/profile/UserStatsData.h"
#include "core/QuonLog.h"
#include "core/RandomNorv.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Frame.h"
#include "engine/core/Split.h"
#include "game/boot/Version.h"
#include "game/data/sheets/common/InstantCases.h"
#include "game/data/sheets/common/UpdateAppRewards.h"
#include "game/data/sheets/common/UserReturnedRewards.h"
#include "game/data/sheets/ui/ConvoPopup.h"
#include "game/meta/missions/ConversationLine.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/StringHelpers.h"

using engine::Value, Norv::Extensions::ParseNumber;

// ---- new versions

static float CurrentVersion() { return ParseNumber<float>(StringHelpers::GetVersionPoints(Version::version, 2)).value_or(1); }

// Returns true if there is a reward for one of the versions after `last`, up to `current`.
static bool IsAnyVersionRewarded(float last, float current) {
  for (const auto row : Data_Common::UpdateAppRewards())
    if (row->appVersion > last && row->appVersion <= current) return true;
  return false;
}

void UserStatsData::CheckLastVersion() {
  if (pendingVersionUpdateReward) return;
  const float current = CurrentVersion();
  const bool isRewarded = lastVersionPlayed > 0 && IsAnyVersionRewarded(lastVersionPlayed, current);
  if (isRewarded) pendingVersionUpdateReward = Data_Common::InstantCases().UpdateApp();
  else SetVersionUpdateRewardClaimed();  // there is nothing to claim, so this only remembers the version
}

void UserStatsData::SetVersionUpdateRewardClaimed() {
  pendingVersionUpdateReward = nullptr;
  lastVersionPlayed = CurrentVersion();
  StatsChanged();
}

// ---- returning after days

// lastVisit: time in ticks; 0: none yet
static int64_t DaysSince(int64_t lastVisit) {
  constexpr int64_t day = 24 * 3600 * engine::Clock::TicksPerSecond;
  return lastVisit > 0 ? (UnbiasedTime::Now() - lastVisit) / day : 0;
}

// Draws one of the two best rewards that a player gets after so many days; null if there is none for fewer days.
static Row<DCaseReward> DrawReward(int64_t daysAway) {
  auto& rewards = Data_Common::UserReturnedRewards();  // sorted by days
  int reached = 0;                                     // number of rewards for as many days or fewer
  for (const auto row : rewards)
    if (row->daysAway <= daysAway) ++reached;
  if (!reached) return nullptr;
  const int chosen = RandomNorv::RangeWithNewSeed(std::max(reached - 2, 0), reached);
  return rewards.As<DCaseReward>()[chosen];
}

void UserStatsData::CheckLastDatePlayed() {
  if (Storage::User().TutorialData().IsInRestrictedTutorial() || pendingUserReturnedReward) return;
  pendingUserReturnedReward = DrawReward(DaysSince(lastDatePlayed));
  if (!pendingUserReturnedReward) SetUserReturnedRewardClaimed();  // there is nothing to claim, so this only remembers the visit
}

void UserStatsData::SetUserReturnedRewardClaimed() {
  pendingUserReturnedReward = nullptr;
  lastDatePlayed = UnbiasedTime::Now();
  StatsChanged();
}

// ---- claiming

bool UserStatsData::CheckVersionAndReturningRewards() {
  CheckLastVersion();
  CheckLastDatePlayed();
  PlaytimeChanged();  // the server gets the play time at each login
  return !hasClaimFailed && (pendingVersionUpdateReward || pendingUserReturnedReward);
}

void UserStatsData::ClaimVersionOrUserReward(const engine::Callback<>& onFailed) {
  if (!pendingVersionUpdateReward && !pendingUserReturnedReward) return;
  const Reward kind = pendingVersionUpdateReward ? Reward::Update : Reward::Return;
  auto& conversations = Data_UI::ConvoPopup();
  const auto conversation = kind == Reward::Update ? conversations.AppUpdateBonus() : conversations.ReturningUserBonus();
  const UIPopupBase::ClosedCallback onRead(this, [this, kind, onFailed](engine::Ref<UIPopupBase>) { Claim(kind, onFailed); });
  UIPopupManager::Open(UIPopupType::Conversation, ConversationLine(conversation), onRead);
}

void UserStatsData::Claim(Reward kind, const engine::Callback<>& onFailed) {
  const Row<DCase> reward = kind == Reward::Update ? pendingVersionUpdateReward : pendingUserReturnedReward->DCase();
  const Value previousStats = Stats();
  if (kind == Reward::Update) SetVersionUpdateRewardClaimed();
  else SetUserReturnedRewardClaimed();
  // The call requests the case and also sends the claim, so that the server accepts both or neither.
  UserCaseData& cases = Storage::User().CaseData();
  cases.SetCaseAsPending(reward, engine::To(this, [this, &cases, previousStats, onFailed](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS)
      return cases.GoToCaseRevealScreenForCaseRewards(UIScreenType::UserStart, {.forceIfTransitioning = true});
    WithdrawClaim(previousStats);
    ShowUnhandledError(item, error);
    onFailed();
  }));
}

// Restores the last visit and version, so that the next start offers the reward again.
void UserStatsData::WithdrawClaim(const Value& previousStats) {
  hasClaimFailed = true;
  ParseStatsData(previousStats);
  // Marks the values as received from the server. Otherwise the next call would send the claim again, without the reward.
  Storage::User().ProgressData().SetMiscDataFromServer("stats", engine::WriteJson(previousStats));
}

// ---- synchronisation with the profile's miscellaneous data

Value UserStatsData::Stats() const {
  return Value::Map{{"lastPlayed", lastDatePlayed}, {"lastVersion", Value(lastVersionPlayed).ToText()}};
}

void UserStatsData::StatsChanged() {
  Storage::User().ProgressData().SetMiscDataChanged("stats", Stats());
  PlaytimeChanged();
}
void UserStatsData::PlaytimeChanged() {
  Storage::User().ProgressData().SetMiscDataChanged("playTime", Value::Map{{"time", playTime}});
}

// Converts the text of earlier versions, such as "637…,1.8". Some wrote the version with a comma: "637…,1,8".
static Value StatsFromText(const std::string& text) {
  const std::vector<std::string> parts = engine::Split(text, ',');
  const std::optional<int64_t> ticks = ParseNumber<int64_t>(parts[0]);
  const std::string version = parts.size() > 2 ? parts[1] + "." + parts[2] : parts.back();
  return Value::Map{{"lastPlayed", ticks ? Value(*ticks) : Value()}, {"lastVersion", version}};
}

void UserStatsData::ParseStatsData(const Value& data) {
  if (data.IsText()) return ParseStatsData(StatsFromText(data.AsText()));
  if (data["lastPlayed"].IsNumber()) lastDatePlayed = data["lastPlayed"].AsLong();
  const Value& version = data["lastVersion"];
  const std::optional<float> number = version.IsNumber() ? version.AsFloat() : ParseNumber<float>(version.AsText());
  if (number) lastVersionPlayed = *number;
  else QuonLog::LogError("The last played version can't be read: " + version.ToText());
}

void UserStatsData::ParsePlaytimeData(const Value& data) {
  const Value& time = data["time"];
  // Earlier versions sent only the number of ticks, as text.
  const std::optional<int64_t> ticks = time.IsNumber() ? time.AsLong() : ParseNumber<int64_t>(data.AsText());
  if (ticks) playTime = *ticks;
  else QuonLog::LogError("The play time can't be read: " + data.AsText());
}

// ---- focus

int64_t UserStatsData::PlayTimeTicks() const {
  const int64_t sinceFocus = playTimeStartTick ? UnbiasedTime::Now() - playTimeStartTick : 0;
  return playTime + sinceFocus;
}

void UserStatsData::OnAppAwake() {
  if (!Storage::User().IsLoggedIn()) return;
  if (!playTimeStartTick) playTimeStartTick = UnbiasedTime::Now();
  CheckLastDatePlayed();
}

void UserStatsData::OnAppSleep() {
  if (!Storage::User().IsLoggedIn()) return;
  playTime = PlayTimeTicks();
  playTimeStartTick = 0;
  PlaytimeChanged();      // also stores it, in case the game ends before the next call
  CheckLastDatePlayed();  // remembers the visit, unless a reward is pending
}

void UserStatsData::DeleteLocalCache() {
  lastVersionPlayed = 0;
  pendingVersionUpdateReward = nullptr;
  pendingUserReturnedReward = nullptr;
  lastDatePlayed = playTime = playTimeStartTick = 0;
  hasClaimFailed = false;
}

// ---- not called by the game yet

std::optional<UserStatsData::VersionNumber> UserStatsData::ParseVersion(const std::string& input) {
  const std::vector<std::string> parts = engine::Split(input, '.');
  const auto fail = [&](const char* reason) {
    QuonLog::LogError(std::string("Error: ") + reason + " in '" + input + "'.");
    return std::nullopt;
  };
  if (parts.size() < 2 || parts.size() > 4) return fail("Bad number of components");
  int numbers[4] = {};
  for (size_t i = 0; i < parts.size(); ++i) {
    const std::optional<int> number = ParseNumber<int>(parts[i]);
    if (!number) return fail("Non-integer value");
    if (*number < 0) return fail("Negative value");
    numbers[i] = *number;
  }
  return VersionNumber{.major = numbers[0], .minor = numbers[1], .build = numbers[2]};
}

void UserStatsData::GetVersion(const std::string& input, int& major, int& minor, int& build) {
  const VersionNumber version = ParseVersion(input).value_or(VersionNumber());
  major = version.major;
  minor = version.minor;
  build = version.build;
}
