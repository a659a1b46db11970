// What the game does between the button that starts a race and the race: questions to the player, and unsent results.
#include "game/data/races/DRace.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DGameMode.h"
#include "tests/ServerAnswers.h"
#include "tests/UnsentResults.h"
#include "tests/profile/GameServerDouble.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"

using engine::Value;
using Request = GameServerDouble::Request;

namespace {
// The server's answer to raceStart in tests that only check whether the game has sent this call. The game shows no message for this
// error, so nothing covers the screen.
constexpr int errorWithoutMessage = ErrorCode::INVENTORY_DECLINED_GOLD_EXCHANGE;

struct BeforeARace : Interface {
  GameServerDouble server;
  DGameMode mode;
  DRace race;

  BeforeARace() {
    Storage::ServerSettings().SetServerURL(server.Address());
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    race.level = "track_LA_RVR_QRY_redRiver";
    race.gameMode = &mode;
  }
  // Has the server report a case in each slot, and refuse to start a race.
  void FillCaseSlots() {
    server.SetAnswer([](const Request& request) {
      if (request.call == "raceStart") return GameServerDouble::Error(errorWithoutMessage);
      Value::List slots;
      for (int i = 1; i <= UserCaseData::CaseSlotsMax; ++i)
        slots.push_back(Value::Map{{"slotNumber", i}, {"caseID", "Rare"}, {"caseType", "Rare"}, {"available", 0}});
      return GameServerDouble::Ok(request, Value::Map{{"status", "ok"}, {"cases", slots}});
    });
    AnswerTo(Data_Common::ServerCalls().caseGetAll(), {});
    Storage::User().CaseData().ParseCasesData(Data_Common::ServerCalls().caseGetAll(), ErrorCode::SUCCESS);
  }
};

// The player starts a race while the results of the last one haven't been sent yet.
struct BeforeARaceWithPendingResults : BeforeARace {
  bool hasCalledBack = false;

  BeforeARaceWithPendingResults() {
    StoreUnsentResults(UnsentResults("last"));
    Storage::User().ProgressData().currentGameMode = &mode;
  }
  void SetAnswerToResults(int error) {
    server.SetAnswer([error](const Request& request) {
      if (request.call == "raceStart") return GameServerDouble::Error(errorWithoutMessage);
      const bool isRefused = request.call == "raceEnd" && error != ErrorCode::SUCCESS;
      return isRefused ? GameServerDouble::Error(error) : GameServerDouble::Ok(request);
    });
  }
  // The player presses the button that starts the race.
  void RequestStart() {
    server.ForgetCalls();
    race.StartRace({this, [this](bool) { hasCalledBack = true; }});
  }
  void AwaitDecision() {
    EXPECT_TRUE(world::Await([this] { return hasCalledBack; }));
    world::Play(1);
    EXPECT_FALSE(UI::Spinner::IsVisible());
  }
};
}  // namespace

// ---- questions

TEST_F(BeforeARace, ThePlayerDecidesWhatToDoIfAllCaseSlotsAreFull) {
  FillCaseSlots();
  race.rewardCaseID = "SeriesChapterEscort_Round01";  // any case; the game doesn't ask before races without one
  const struct {
    const char* name;
    bool startsRace = false;
    bool leadsToCases = false;
  } buttons[] = {
      {.name = "CancelButton"}, {.name = "ConfirmButton", .leadsToCases = true}, {.name = "OtherButton", .startsRace = true}};
  for (auto& [name, startsRace, leadsToCases] : buttons) {
    SCOPED_TRACE(name);
    Go(UIScreenType::GameEnd);
    server.ForgetCalls();
    bool hasCalledBack = false;
    race.StartRace({this, [&](bool) { hasCalledBack = true; }});
    world::Play(1);
    ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::CaseSlotsFull));
    popups->CurrentPopup()->object->FindDescendant(name)->Get<KovraButton>()->onClick();
    EXPECT_TRUE(world::Await([&] { return hasCalledBack; }));
    world::Play(1);
    EXPECT_EQ(server.HasReceived("raceStart"), startsRace);
    EXPECT_EQ(UIScreenManager::CurrentScreen() == UIScreenType::Home, leadsToCases);
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
  }
}

// ---- results of the last race, which have to be sent first

TEST_F(BeforeARaceWithPendingResults, TheResultsAreSentFirst) {
  SetAnswerToResults(ErrorCode::SUCCESS);
  RequestStart();
  AwaitDecision();
  const std::string calls = server.TakeCalls();
  EXPECT_NE(calls.find("raceStart"), calls.npos) << calls;
  EXPECT_LT(calls.find("raceEnd"), calls.find("raceStart")) << calls;
}

TEST_F(BeforeARaceWithPendingResults, TheRaceDoesNotStartIfTheServerRefusesTheResults) {
  SetAnswerToResults(ErrorCode::UNKNOWN_ERROR);
  RequestStart();
  AwaitDecision();
  EXPECT_FALSE(server.HasReceived("raceStart"));
  EXPECT_TRUE(UIPopupManager::IsAnyPopupOpen()) << "the player isn't told why";
  UIPopupManager::CloseAllActivePopups();
}

TEST_F(BeforeARaceWithPendingResults, APlayerWhoHasChosenAnotherRaceIsNotTakenIntoThisOne) {
  DRace other;
  other.gameMode = &mode;
  SetAnswerToResults(ErrorCode::SUCCESS);
  RequestStart();
  Storage::User().ProgressData().currentRace = &other;  // while the results are being sent, the player chooses another race
  AwaitDecision();
  EXPECT_FALSE(server.HasReceived("raceStart"));
}
