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

// Cars of the player were withdrawn from the game; the code calls such cars "deprecated". As compensation, the player can claim a
// case, "p9".
struct WithdrawnCars : Player {
  WithdrawnCars() {
    Value profile = ReadJson(existingPlayer);
    // neverKnown: a car that is unknown to this version of the game
    profile.Set("deprecatedCars",
        ReadJson(R"({"cars": {"gtx": 1, "neverKnown": 1, "escort": 1}, "pendingCaseID": "p9", "refundValue": 12500})"));
    Start(profile);
  }
  static Shared<::DeprecatedCarsData> Withdrawn() { return User().GarageData().DeprecatedCarsData(); }
};

// ---- the popup

struct WithdrawnCarsPopup : WithdrawnCars {
  Ref<DeprecatedCarsPopup> popup;

  WithdrawnCarsPopup() {
    MakePopupsOnly();
    popup = DeprecatedCarsPopup::ShowDeprecatedCarsPopup({});
    world::Play(1);
  }
  std::string TextOf(const char* label) const { return popup->object->FindDescendant(label)->Get<TextLabel>()->Text(); }
};

TEST_F(WithdrawnCarsPopup, NamesTheCarsAndTheirValue) {
  std::string texts;
  for (auto& label : popup->object->All<TextLabel>(Scope::Descendants)) texts += label->Text() + "|";
  EXPECT_THAT(texts, testing::AllOf(testing::HasSubstr("GTX"), testing::HasSubstr("ESCORT"), testing::HasSubstr("12,500")));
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
  EXPECT_EQ(TextOf("HeadlineLabelTop"), "GARAGE UPDATE");
  EXPECT_EQ(TextOf("HeadlineLabelBot"), "");
}

TEST_F(WithdrawnCarsPopup, StaysOpenUntilTheCaseHasArrived) {
  Refuse("caseGetPending", someError);
  popup->Claim();
  EXPECT_TRUE(world::Await([&] { return UIPopupManager::Instance()->IsPopupOpen(UIPopupType::Message); }));
  EXPECT_TRUE(Withdrawn()->DataIsValid());
  EXPECT_TRUE(popup) << "the player can't try again";

  Allow("caseGetPending");
  Answer("caseGetPending",
      R"({"pendingCases": {"p9": {"type": "MiscRewards", "category": "instant", "contents": {"items": {"c_Cash": 5}}}}})");
  popup->Claim();
  EXPECT_TRUE(world::Await([] { return !Withdrawn()->DataIsValid(); }));
  EXPECT_EQ(Sent("caseGetPending")["pendingCaseID"].ToText(), "p9");
  EXPECT_EQ(User().CaseData().GetNextPendingInstantCase()->GeneratedRewardData->GetCurrenyReward("Cash"), 5);
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; })) << "the case isn't opened";
}

// ---- the compensation

TEST_F(WithdrawnCars, TheCallerLearnsThatTheServerHasNoCase) {
  Answer("caseGetPending", "{}");
  EXPECT_EQ(AwaitAnswer([](auto callback) { Withdrawn()->Claim(callback); }), ErrorCode::PARSE_SERVER_DATA_FAILURE);
  EXPECT_TRUE(Withdrawn()->DataIsValid()) << "the player can't try again";
}

TEST_F(WithdrawnCars, OpeningAnotherCaseKeepsTheCompensation) {
  Answer("caseGetPending", R"({"pendingCases": {
      "p8": {"type": "MiscRewards", "category": "instant", "contents": {"items": {"c_Cash": 5}}},
      "p9": {"type": "MiscRewards", "category": "instant", "contents": {"items": {"c_Cash": 12500}}}}})");
  Withdrawn()->Claim({});
  ASSERT_TRUE(world::Await([] { return User().CaseData().AreAnyInstantCasesPending(); }));
  const auto openNextCase = [] {
    const auto next = User().CaseData().GetNextPendingInstantCase();
    AwaitSuccess([&](auto callback) { User().CaseData().ClaimInstantCase(next, callback); });
    User().CaseData().RemovePendingInstantCase(next);
    world::Play(.2);
  };
  openNextCase();
  EXPECT_EQ(Sent("caseOpenPending")["pendingCaseID"].ToText(), "p8");
  EXPECT_TRUE(Sent("caseClearPending").IsNone()) << "the compensation has been deleted";
  openNextCase();  // the game clears the compensation's case once it has been opened
  EXPECT_EQ(Sent("caseClearPending")["pendingCaseID"].ToText(), "p9");
}

TEST_F(WithdrawnCars, AreNotPaidToAnotherPlayer) {
  ASSERT_TRUE(Withdrawn());
  AwaitSuccess([](auto callback) { User().Logout(callback); });
  EXPECT_FALSE(Withdrawn());
}
