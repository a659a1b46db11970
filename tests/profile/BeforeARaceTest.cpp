// What the game does between the button that starts a race and the race: questions to the player, and unsent results.
#include "game/data/races/DRace.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/modes/DGameMode.h"
#include "tests/ServerAnswers.h"
#include "tests/UnsentResults.h"
#include "tests/profile/GameServerDouble.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"

using engine::Value;
using Request = GameServerDouble::Request;

namespace {
// These tests only check whether the game has sent raceStart. So the server refuses the call, with an error for which the game
// shows no message.
constexpr int errorWithoutMessage = ErrorCode::INVENTORY_DECLINED_GOLD_EXCHANGE;

struct BeforeARace : Interface {
  GameServerDouble server;
  DGameMode mode;
  DRace race;
  bool hasCalledBack = false;  // the game has decided whether the race starts

  BeforeARace() {
    Storage::ServerSettings().SetServerURL(server.Address());
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    race.level = "track_LA_RVR_QRY_redRiver";
    race.gameMode = &mode;
  }
  // The player presses the button that starts the race.
  void RequestStart() {
    server.ForgetCalls();
    race.StartRace({this, [this](bool) { hasCalledBack = true; }});
  }
  void AwaitDecision() {
    EXPECT_TRUE(world::Await([this] { return hasCalledBack; }));
    world::Play(1);
  }
};

// The player can win a case in the race, but all case slots are full. So the game asks what to do.
struct BeforeARaceWithFullSlots : BeforeARace {
  BeforeARaceWithFullSlots() {
    race.rewardCaseID = "SeriesChapterEscort_Round01";  // any case
    server.SetAnswer([](const Request& request) {
      if (request.call == "raceStart") return GameServerDouble::Error(errorWithoutMessage);
      return GameServerDouble::Ok(request, Value::Map{{"status", "ok"}, {"cases", FullSlots()}});
    });
    AnswerTo(Data_Common::ServerCalls().caseGetAll(), {});
    Storage::User().CaseData().ParseCasesData(Data_Common::ServerCalls().caseGetAll(), ErrorCode::SUCCESS);
    Go(UIScreenType::GameEnd);
  }
  static Value::List FullSlots() {
    Value::List slots;
    for (int i = 1; i <= UserCaseData::CaseSlotsMax; ++i)
      slots.push_back(Value::Map{{"slotNumber", i}, {"caseID", "Rare"}, {"caseType", "Rare"}, {"available", 0}});
    return slots;
  }
  void RequestStartAndAnswer(const char* button) {
    RequestStart();
    world::Play(1);
    ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::CaseSlotsFull));
    popups->CurrentPopup()->object->FindDescendant(button)->Get<KovraButton>()->onClick();
    AwaitDecision();
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
  }
};

// The player starts a race while the results of the last one haven't been sent yet.
struct BeforeARaceWithPendingResults : BeforeARace {
  BeforeARaceWithPendingResults() {
    StoreUnsentResults(UnsentResults("last"));
    Storage::User().ProgressData().currentGameMode = &mode;
  }
  void TearDown() override {
    EXPECT_FALSE(UI::Spinner::IsVisible());
    BeforeARace::TearDown();
  }
  void SetAnswerToResults(int error) {
    server.SetAnswer([error](const Request& request) {
      if (request.call == "raceStart") return GameServerDouble::Error(errorWithoutMessage);
      const bool isRefused = request.call == "raceEnd" && error != ErrorCode::SUCCESS;
      return isRefused ? GameServerDouble::Error(error) : GameServerDouble::Ok(request);
    });
  }
};
}  // namespace

// ---- all case slots are full

TEST_F(BeforeARaceWithFullSlots, ThePlayerCanCancelTheRace) {
  RequestStartAndAnswer("CancelButton");
  EXPECT_FALSE(server.HasReceived("raceStart"));
  EXPECT_NE(UIScreenManager::CurrentScreen(), UIScreenType::Home);
}

TEST_F(BeforeARaceWithFullSlots, ThePlayerCanGoToTheCases) {
  RequestStartAndAnswer("ConfirmButton");
  EXPECT_FALSE(server.HasReceived("raceStart"));
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Home);
}

TEST_F(BeforeARaceWithFullSlots, ThePlayerCanRaceWithoutWinningACase) {
  RequestStartAndAnswer("OtherButton");
  EXPECT_TRUE(server.HasReceived("raceStart"));
  EXPECT_NE(UIScreenManager::CurrentScreen(), UIScreenType::Home);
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
