// Cars of the player were withdrawn from the game. As compensation, the player can claim a case. The code calls such cars
// "deprecated".
#include "engine/window/Screen.h"
#include "game/meta/cases/PendingCase.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/DeprecatedCarsData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "tests/profile/Player.h"
#include "tests/toolkit/framework/PopupsOnly.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/garage/DeprecatedCarsPopup.h"

using namespace engine;

// The fixture starts a player whose profile lists three withdrawn cars, the id of a pending case
// and its value. A claim sends caseGetPending. If the answer contains the case, it joins the
// player's pending cases and the list of cars becomes invalid; otherwise the list stays valid, so
// that the claim can be repeated. WithdrawnCarsPopup shows the popup on top of this state, and its
// tests claim there instead of calling the data directly. The server's answer has to be set before
// the claim.
struct WithdrawnCars : Player {
  static constexpr const char* compensation = "p9";  // id of the case
  static constexpr int refund = 12'500;              // cash in this case

  WithdrawnCars() {
    // One id is unknown to the game, so the test of the names also shows that such a car doesn't
    // keep the other two out of the popup.
    const Value cars = Value::Map{{"gtx", 1}, {"neverKnownToThisVersion", 1}, {"escort", 1}};
    Value profile = ReadJson(existingPlayer);
    profile.Set("deprecatedCars", Value::Map{{"cars", cars}, {"pendingCaseID", compensation}, {"refundValue", refund}});
    Start(profile);
  }
  // Null after a logout. The tests fetch it anew for each check, so they see the present state.
  static Shared<::DeprecatedCarsData> Withdrawn() { return User().GarageData().DeprecatedCarsData(); }
  // Builds one entry of "pendingCases". The id isn't part of it: the caller uses it as the key.
  // The category matters because the tests look for the case among the instant ones.
  static Value CaseWithCash(int cash) {
    const Value contents = Value::Map{{"items", Value::Map{{"c_Cash", cash}}}};
    return Value::Map{{"type", "MiscRewards"}, {"category", "instant"}, {"contents", contents}};
  }
};

// ---- the popup

struct WithdrawnCarsPopup : WithdrawnCars {
  Ref<DeprecatedCarsPopup> popup;

  WithdrawnCarsPopup() {
    MakePopupsOnly();
    popup = DeprecatedCarsPopup::ShowDeprecatedCarsPopup({});
    world::Play(1);
  }
  void AnswerWithCase() {
    // The key has to equal the profile's pendingCaseID, or the claim wouldn't find its case.
    Answer("caseGetPending", Value::Map{{"pendingCases", Value::Map{{compensation, CaseWithCash(refund)}}}});
  }
  std::string TextOf(const char* label) const { return popup->object->FindDescendant(label)->Get<TextLabel>()->Text(); }
};

TEST_F(WithdrawnCarsPopup, NamesTheCarsAndTheirValue) {
  std::string texts;
  // The names and the value may be in different labels, so all texts are joined. The "|" prevents
  // a match across two labels, such as "GT" followed by "X".
  for (auto& label : popup->object->All<TextLabel>(Scope::Descendants)) texts += label->Text() + "|";
  EXPECT_THAT(texts, testing::AllOf(testing::HasSubstr("GTX"), testing::HasSubstr("ESCORT"), testing::HasSubstr("12,500")));
}

TEST_F(WithdrawnCarsPopup, HasItsPictures) {
  for (const char* picture : {"CaseImage", "Background"})
    EXPECT_TRUE(popup->object->FindDescendant(picture)->Get<RawImage>()->GetTexture()) << picture;
}

TEST_F(WithdrawnCarsPopup, HasAHeadlineOfTwoLinesInPortrait) {
  Screen::SetDeviceSize(1080, 1920);
  world::Play(.5);
  EXPECT_EQ(TextOf("HeadlineLabelTop"), "GARAGE");
  EXPECT_EQ(TextOf("HeadlineLabelBot"), "UPDATE");
  Screen::SetDeviceSize(1920, 1080);
  world::Play(.5);
  // In landscape, the upper label takes the whole headline. The lower one has to be emptied, or
  // "UPDATE" would appear twice.
  EXPECT_EQ(TextOf("HeadlineLabelTop"), "GARAGE UPDATE");
  EXPECT_EQ(TextOf("HeadlineLabelBot"), "");
}

TEST_F(WithdrawnCarsPopup, StaysOpenUntilTheCaseHasArrived) {
  Refuse("caseGetPending", someError);
  popup->Claim();
  EXPECT_TRUE(world::Await([&] { return UIPopupManager::Instance()->IsPopupOpen(UIPopupType::Message); }));
  // The list holds the id of the case, which the second claim below needs.
  EXPECT_TRUE(Withdrawn()->DataIsValid());
  EXPECT_TRUE(popup) << "the player can't try again";

  // Lifting the refusal isn't enough: without an answer that contains the case, the claim would
  // still fail.
  Allow("caseGetPending");
  AnswerWithCase();
  popup->Claim();
  EXPECT_TRUE(world::Await([] { return !Withdrawn()->DataIsValid(); }));
}

TEST_F(WithdrawnCarsPopup, OpensTheCase) {
  AnswerWithCase();
  popup->Claim();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  EXPECT_EQ(Sent("caseGetPending")["pendingCaseID"].ToText(), compensation);
  // The item "c_Cash" of the answer is read here as the reward "Cash", without its prefix.
  EXPECT_EQ(User().CaseData().GetNextPendingInstantCase()->GeneratedRewardData->GetCurrenyReward("Cash"), refund);
}

// ---- the compensation

TEST_F(WithdrawnCars, TheCallerLearnsThatTheServerHasNoCase) {
  // The call itself succeeds here. The claim fails only because the answer contains no case.
  Answer("caseGetPending", "{}");
  EXPECT_EQ(AwaitAnswer([](auto callback) { Withdrawn()->Claim(callback); }), ErrorCode::PARSE_SERVER_DATA_FAILURE);
  EXPECT_TRUE(Withdrawn()->DataIsValid()) << "the player can't try again";
}

// Once the compensation has been opened, the game deletes it on the server.
TEST_F(WithdrawnCars, OpeningAnotherCaseKeepsTheCompensation) {
  constexpr const char* otherCase = "p8";
  Answer("caseGetPending",
      Value::Map{{"pendingCases", Value::Map{{otherCase, CaseWithCash(5)}, {compensation, CaseWithCash(refund)}}}});
  Withdrawn()->Claim({});
  ASSERT_TRUE(world::Await([] { return User().CaseData().AreAnyInstantCasesPending(); }));
  const auto openNextCase = [] {
    // The case is removed only after its claim, so that the second round gets the compensation.
    // The short wait leaves time for a caseClearPending that follows.
    const auto next = User().CaseData().GetNextPendingInstantCase();
    AwaitSuccess([&](auto callback) { User().CaseData().ClaimInstantCase(next, callback); });
    User().CaseData().RemovePendingInstantCase(next);
    world::Play(.2);
  };

  openNextCase();
  EXPECT_EQ(Sent("caseOpenPending")["pendingCaseID"].ToText(), otherCase);
  // The other case is opened first, so a deletion that ignores the id would already show here.
  EXPECT_TRUE(Sent("caseClearPending").IsNone());
  openNextCase();
  EXPECT_EQ(Sent("caseClearPending")["pendingCaseID"].ToText(), compensation);
}

TEST_F(WithdrawnCars, AreNotPaidToAnotherPlayer) {
  // Without this check, the test would also pass if the list had never been loaded.
  ASSERT_TRUE(Withdrawn());
  AwaitSuccess([](auto callback) { User().Logout(callback); });
  EXPECT_FALSE(Withdrawn());
}
