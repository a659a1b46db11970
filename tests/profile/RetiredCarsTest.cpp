/*
 * Checks how players are compensated for cars that were taken out of the game. The profile then
 * has an entry "deprecatedCars" with the cars, the id of a pending case and its value, which each
 * test adds before Start reads the profile. Claiming, through the popup or directly on the data,
 * sends caseGetPending, and the case from the answer joins the pending instant cases, from which
 * it is opened. The server's answers have to be prepared before the claim.
 */
#include "engine/interface/Template.h"
#include "engine/window/Screen.h"
#include "game/meta/cases/PendingCase.h"
#include "game/meta/cases/RewardData.h"
#include "game/profile/DeprecatedCarsData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "tests/profile/Player.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/garage/DeprecatedCarsPopup.h"
using namespace engine;

// After cars were withdrawn from the game, the player sees which, and can claim a case until it has arrived.
TEST_F(Player, IsPaidForRetiredCars) {
  std::string profile = existingPlayer;
  // Replaces the last brace of the profile by the new entry and a brace that closes the profile
  // again: {"a": 1} would become {"a": 1, "deprecatedCars": {...}}. The unknown car in the list
  // must not keep the others from being shown.
  profile.replace(profile.rfind('}'), 1,
      R"(, "deprecatedCars": {"cars": {"gtx": 1, "neverKnown": 1, "escort": 1}, "pendingCaseID": "p9", "refundValue": 12500}})");
  Start(profile.c_str());
  Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>()->SetEnabled(false);
  const auto retired = user().GarageData().DeprecatedCarsData();
  ASSERT_TRUE(retired);
  ASSERT_TRUE(retired->DataIsValid());

  const Ref<DeprecatedCarsPopup> popup = DeprecatedCarsPopup::ShowDeprecatedCarsPopup({});
  world::Play(1);
  std::string said;
  // Joins the texts of all labels, so the check doesn't depend on which label shows a car or the
  // value.
  for (auto& label : popup->object->All<TextLabel>(Scope::Descendants)) said += label->Text() + "|";
  EXPECT_THAT(said, testing::AllOf(testing::HasSubstr("GTX"), testing::HasSubstr("ESCORT"), testing::HasSubstr("12,500")));

  for (const char* picture : {"CaseImage", "Background"})
    EXPECT_TRUE(popup->object->FindDescendant(picture)->Get<RawImage>()->GetTexture()) << picture;
  EXPECT_NE(popup->object->FindDescendant("HeadlineLabelTop")->Get<TextLabel>()->Text(), "");
  // In portrait format, 1080 x 1920, the headline is split over two labels. In landscape format
  // the top label takes all of it and the bottom one must be empty, hence the two bars at the end
  // of the expected text.
  for (const Vector2& size : {Vector2(1080, 1920), Vector2(1920, 1080)}) {
    Screen::SetDeviceSize(int(size.x), int(size.y));
    world::Play(.5);
    std::string headline;
    for (const char* line : {"HeadlineLabelTop", "HeadlineLabelBot"})
      headline += popup->object->FindDescendant(line)->Get<TextLabel>()->Text() + "|";
    EXPECT_EQ(headline, size.x < size.y ? "GARAGE|UPDATE|" : "GARAGE UPDATE||");
  }

  // The first claim fails. The data must stay valid and the popup open, or the player would lose
  // the case.
  Refuse("caseGetPending", 5);
  popup->Claim();
  EXPECT_TRUE(world::Await([&] { return UIPopupManager::Instance()->IsPopupOpen(UIPopupType::Message); }));
  EXPECT_TRUE(retired->DataIsValid());
  EXPECT_TRUE(popup);  // the player can try again
  Allow("caseGetPending");
  // The case holds 5 cash, unlike the refund value of 12500, so the amount checked below can only
  // come from the case itself.
  Answer("caseGetPending",
      R"({"pendingCases": {"p9": {"type": "MiscRewards", "category": "instant", "contents": {"items": {"c_Cash": 5}}}}})");
  popup->Claim();
  // The data stops being valid only now that the case has arrived, which marks the claim as done.
  EXPECT_TRUE(world::Await([&] { return !retired->DataIsValid(); }));
  EXPECT_EQ(Sent("caseGetPending")["pendingCaseID"].ToText(), "p9");
  EXPECT_EQ(user().CaseData().GetNextPendingInstantCase()->GeneratedRewardData->GetCurrenyReward("Cash"), 5);
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; })) << "he opens it at once";
}

// The player still receives the case after opening another one first.
TEST_F(Player, IsPaidForRetiredCarsAfterOpeningAnotherCase) {
  std::string profile = existingPlayer;
  profile.replace(
      profile.rfind('}'), 1, R"(, "deprecatedCars": {"cars": {"gtx": 1}, "pendingCaseID": "p9", "refundValue": 12500}})");
  Start(profile.c_str());
  // The answer brings two cases, and p8 is the next one to open, so the case for the cars has to
  // wait.
  Answer("caseGetPending", R"({"pendingCases": {
      "p8": {"type": "MiscRewards", "category": "instant", "contents": {"items": {"c_Cash": 5}}},
      "p9": {"type": "MiscRewards", "category": "instant", "contents": {"items": {"c_Cash": 12500}}}}})");
  user().GarageData().DeprecatedCarsData()->Claim({});
  ASSERT_TRUE(world::Await([&] { return user().CaseData().AreAnyInstantCasesPending(); }));
  // Opens the next case as a player would. The case is fetched once and kept, because after its
  // removal GetNextPendingInstantCase would return a different one.
  const auto open = [&] {
    const auto next = user().CaseData().GetNextPendingInstantCase();
    AwaitAnswer([&](auto callback) { user().CaseData().ClaimInstantCase(next, callback); });
    user().CaseData().RemovePendingInstantCase(next);
    world::Play(.2);
  };
  open();
  EXPECT_EQ(Sent("caseOpenPending")["pendingCaseID"].ToText(), "p8");
  // Opening p8 must not clear anything yet. The call caseClearPending is sent for p9 only, when
  // its turn comes.
  EXPECT_TRUE(Sent("caseClearPending").IsNone());
  open();
  EXPECT_EQ(Sent("caseClearPending")["pendingCaseID"].ToText(), "p9");
}

// The case belongs to the owner of the cars.
TEST_F(Player, IsNotPaidForRetiredCarsOfAnotherPlayer) {
  std::string profile = existingPlayer;
  profile.replace(
      profile.rfind('}'), 1, R"(, "deprecatedCars": {"cars": {"gtx": 1}, "pendingCaseID": "p9", "refundValue": 12500}})");
  Start(profile.c_str());
  // Makes sure that there is something to lose; otherwise the check after the logout would prove
  // nothing.
  ASSERT_TRUE(user().GarageData().DeprecatedCarsData());
  AwaitAnswer([&](auto callback) { user().Logout(callback); });
  EXPECT_FALSE(user().GarageData().DeprecatedCarsData());
}
