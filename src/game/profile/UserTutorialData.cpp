/*
 * Keeps one progress number per tutorial and derives from these what is locked, which missions
 * apply and which screen opens at start-up. ParseServerTutorialProgress merges the profile's
 * numbers into the local ones; SaveTutorialProgress sends the whole set back.
 * CheckTutorialAtStartup first lets TutorialMissionSet convert the progress of the previous
 * version, then picks the screen from the result. DeleteLocalCache has to run before another
 * player's progress is parsed, since merging keeps the higher number.
 */
#include "game/profile/UserTutorialData.h"
#include "core/extensions/EnumHelpers.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Split.h"
#include "game/boot/Splash.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/missions/TutorialMissionSets.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"

using engine::Value;

// During the restricted tutorial, touches beside a popup have no effect.
UserTutorialData::UserTutorialData() {
  UIPopupManager::onCheckCanTouchBeside = [] { return !Storage::User().TutorialData().IsInRestrictedTutorial(); };
}

// ---- progress

static bool IsValidTutorial(Tutorial tutorial) { return tutorial > Tutorial::None && tutorial < Tutorial::MAX; }

int UserTutorialData::GetTutorialProgress(Tutorial tutorial) const {
  // The check also keeps None, which is -1, and MAX from being used as an index.
  return IsValidTutorial(tutorial) ? tutorials[size_t(tutorial)] : TutorialCompleteValue;  // Tutorial::None counts as completed
}

void UserTutorialData::SetTutorialProgress(Tutorial tutorial, int progress, TutorialProgressOptions options) {
  if (!IsValidTutorial(tutorial)) return;
  // An equal value is no increase, so it isn't saved again. At step 3, setting 2 does nothing
  // unless forceIfLess is set.
  const bool isIncrease = progress > GetTutorialProgress(tutorial);
  if (!isIncrease && !options.forceIfLess) return;
  tutorials[size_t(tutorial)] = progress;
  SaveTutorialProgress();
}

void UserTutorialData::SetAllTutorialsAsCompleted() {
  tutorials.fill(TutorialCompleteValue);
  SaveTutorialProgress();
}

bool UserTutorialData::HasCompletedTutorial() const {
  using enum Tutorial;
  return IsTutorialCompleted(VersusRace1) && IsTutorialCompleted(Upgrade) && IsTutorialCompleted(VersusRace2) &&
      IsTutorialCompleted(EndlessTakedown);
}

// ---- what is unlocked

bool UserTutorialData::IsCarRestricted() const {
  using enum Tutorial;
  // True from 0, which is not started, up to step 2. With step 3 or 99 this race no longer
  // restricts the car.
  const bool isBeforeFirstCase = GetTutorialProgress(VersusRace1) <= VersusStep::OpenCase;
  const bool mustUpgradeCar = GetTutorialProgress(Upgrade) == UpgradeStep::BuyUpgrade;
  const bool mustRaceUpgradedCar = GetTutorialProgress(VersusRace2) == VersusStep::DriveRace;
  return isBeforeFirstCase || mustUpgradeCar || mustRaceUpgradedCar || IsTutorialInProgress(EndlessTakedown);
}

bool UserTutorialData::AreMissionsUnlocked() {
  const auto versus = Storage::User().ProgressData().GetVersusInfo(Data_Gameplay::Versus().Versus_4p());
  // Missing versus info counts as locked. 399 points aren't enough, 400 are.
  return versus && versus->Score() >= VersusPointsToUnlockMissions;
}

bool UserTutorialData::IsDistanceEventUnlocked() { return Storage::User().RawLevel() >= 2; }

// ---- tutorial missions

static Row<DTutorialMissionSet> CurrentMissionSet() { return Data_Missions::TutorialMissionSets().Set_Version2(); }

Row<DTutorialMissionSet> UserTutorialData::TutorialMissionSet() {
  const bool isCurrent = tutorialMissionSet == CurrentMissionSet();
  const bool isPreviousButCompleted = tutorialMissionSet && HasCompletedTutorial();  // such players keep the previous version
  if (isCurrent || isPreviousButCompleted) return tutorialMissionSet;
  // The set is returned but not stored, so the choice is made again once the player is logged in.
  if (!Storage::User().IsLoggedIn()) return CurrentMissionSet();  // the progress may still be on its way from the server
  if (tutorialMissionSet) ConvertPreviousVersion();
  else tutorialMissionSet = CurrentMissionSet();
  SaveTutorialProgress();
  return tutorialMissionSet;
}

// Players who had nearly finished the previous version have completed all tutorials. Others start the current version.
void UserTutorialData::ConvertPreviousVersion() {
  using enum Tutorial;
  constexpr int lastEarlyStep = 4;  // of DailyDistance, which was the previous version's last tutorial
  // Read before the loop overwrites DailyDistance. With step 5 the seven tutorials below become 99
  // and the previous set stays; with step 4 they become 0 and the current set is taken.
  const bool isNearlyFinished = GetTutorialProgress(DailyDistance) > lastEarlyStep;
  // Writes the numbers directly, because SetTutorialProgress wouldn't lower them by default and
  // would save after each change. The caller saves once. Hints keep their progress.
  for (const Tutorial tutorial : {Training, VersusRace1, Upgrade, VersusRace2, EndlessTakedown, DailyDistance, MissionsPanel})
    tutorials[size_t(tutorial)] = isNearlyFinished ? TutorialCompleteValue : 0;
  if (isNearlyFinished) return;
  tutorialMissionSet = CurrentMissionSet();
  // The board may have missions of the previous version.
  Data_Common::ServerCalls().missionsClear()->Call(
      Value::List(), engine::To<&UserMissionsData::ParseMissionsData>(&Storage::User().MissionsData()));
}

// ---- start-up

bool UserTutorialData::ShouldShowNameSelection() const {
  const UserData& user = Storage::User();
  const bool hasChosenIdentity = user.HasPickedUserName() && user.InBuiltAvatarID() != 0;
  return user.IsGuest() && !hasChosenIdentity && IsTutorialCompleted(Tutorial::Training);
}

// Returns the screen with which the tutorials continue; None: the home screen.
static UIScreenType ScreenAtStartup(const UserTutorialData& tutorials) {
  if (tutorials.IsTutorialCompleted(Tutorial::EndlessTakedown)) return UIScreenType::None;
  if (!tutorials.HasTutorialStarted(Tutorial::Training)) return UIScreenType::TrainingIntro;
  // Loaned cars don't count, so a player who has only those goes to the training even after
  // completing it.
  const bool hasCar = Storage::User().GarageData().GetNumberOfCarsInGarage(LoanedCars::Exclude) > 0;
  if (!hasCar || !tutorials.IsTutorialCompleted(Tutorial::Training)) return UIScreenType::Training;
  return tutorials.ShouldShowNameSelection() ? UIScreenType::Login : UIScreenType::None;
}

bool UserTutorialData::CheckTutorialAtStartup() {
  TutorialMissionSet();  // converts the progress of the previous version
  const UIScreenType target = ScreenAtStartup(*this);
  if (target == UIScreenType::None) return false;
  Splash::MarkAsReadyToClose();
  UIScreenManager::SwitchScreen(
      target, {.forceIfTransitioning = true, .recordScreenHistory = UIScreenManager::CurrentScreen() == UIScreenType::Home});
  return true;
}

// ---- synchronisation with the profile's miscellaneous data

void UserTutorialData::SaveTutorialProgress() const {
  Value::Map data{{"tutorialMissionSet", tutorialMissionSet ? tutorialMissionSet->id : ""}};
  // Numbers are stored by name in this format, so a tutorial can be inserted into the enum without
  // shifting older progress.
  for (int i = 0; i < int(Tutorial::MAX); ++i)
    data[std::string(engine::EnumNames<Tutorial>::Of(Tutorial(i)))] = tutorials[size_t(i)];
  Storage::User().ProgressData().SetMiscDataChanged("tutorial", data);
}

// Reads the format of earlier versions: the progress of all tutorials in order, such as "99,2".
static UserTutorialData::Progress ProgressFromText(const std::string& text) {
  UserTutorialData::Progress progress{};
  const std::vector<std::string> parts = engine::Split(text, ',');
  // Here the position is the tutorial's number: "99,2" gives Training 99 and VersusRace1 2.
  // Tutorials beyond the text stay at 0, and surplus numbers are ignored.
  for (size_t i = 0; i < std::min(parts.size(), progress.size()); ++i)
    progress[i] = Norv::Extensions::ParseNumber<int>(parts[i]).value_or(0);
  return progress;
}

static UserTutorialData::Progress ProgressFromMap(const Value::Map& data) {
  UserTutorialData::Progress progress{};
  for (auto& [name, value] : data) {
    // Names that aren't tutorials become None and are skipped, among them the key
    // "tutorialMissionSet" of the same map.
    const Tutorial tutorial = EnumHelpers::ToEnum(name, Tutorial::None);
    if (IsValidTutorial(tutorial)) progress[size_t(tutorial)] = value.AsInt();
  }
  return progress;
}

void UserTutorialData::ParseServerTutorialProgress(const Value& data) {
  if (!data.IsText()) tutorialMissionSet = Data_Missions::TutorialMissionSets().Item(data["tutorialMissionSet"].AsText());
  const Progress received = data.IsText() ? ProgressFromText(data.AsText()) : ProgressFromMap(data.AsMap());

  // Progress never decreases, even if another device reports less.
  bool isReportOutdated = false;
  for (size_t i = 0; i < tutorials.size(); ++i) {
    // If this device has step 2 and the server reports 1, the 2 stays and is sent back. A tutorial
    // missing from the data counts as 0 and is handled in the same way.
    if (received[i] < tutorials[i]) isReportOutdated = true;
    else tutorials[i] = received[i];
  }
  if (isReportOutdated) SaveTutorialProgress();
}

void UserTutorialData::DeleteLocalCache() {
  tutorials.fill(0);
  tutorialMissionSet = nullptr;
}

// ---- not called by the game yet

bool UserTutorialData::HasCompletedOldTutorial() const {
  return std::ranges::all_of(tutorials, [](int progress) { return progress >= TutorialCompleteValue; });
}

float UserTutorialData::GetTotalTutorialProgress() const {
  // Hint_Boost is number 12, so the 12 entries before it count. Three completed ones give 3 / 12 =
  // 0.25; those in progress add nothing.
  const auto counted = std::span(tutorials).first(size_t(Tutorial::Hint_Boost));  // all but the last hint
  return float(std::ranges::count_if(counted, [](int progress) { return progress >= TutorialCompleteValue; })) /
      float(counted.size());
}

void UserTutorialData::ResetTutorialProgress() {
  // Fills directly, since SetTutorialProgress wouldn't lower the numbers by default. The mission
  // set stays, unlike in DeleteLocalCache.
  tutorials.fill(0);
  SaveTutorialProgress();
}
