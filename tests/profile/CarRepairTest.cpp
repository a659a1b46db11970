// The ways to repair a damaged car at once: for cash, by watching an advert, and for new players free of charge.
#include "game/profile/UserSettingsData.h"
#include "game/services/AdsManager.h"
#include "tests/profile/CarCare.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/garage/GarageRushPopup.h"

using namespace engine;

TEST_F(CarCareOfTwoCars, ARepairIsCelebrated) {
  Answer("carRepairNow", R"({"carDetails": {"name": "escort", "damage": 0}})");
  Press(*garage, "ScrollArrowRight");
  ASSERT_EQ(garage->SelectedCar(), escort->DCar());
  Press(*garage, "RepairInfo");
  ASSERT_TRUE(OpenPopup(UIPopupType::Garage_Rush));
  Press(*OpenPopup(UIPopupType::Garage_Rush), "BtnRush");
  EXPECT_TRUE(world::Await([&] { return escort->Damage() == 0; }));
  EXPECT_TRUE(world::Await([&] { return Find("RepairedFx")->IsActive(); }));
  world::Play(1);  // until the offer has closed
  EXPECT_FALSE(OpenPopup(UIPopupType::Garage_Rush));
}

// ---- adverts

// Test fixture: the garage with the damaged escort, after the player has consented to adverts.
struct RepairWithAdverts : CarCare {
  Ref<GarageCarPopup> garage;

  RepairWithAdverts() {
    StartAfterTutorials(existingPlayer);
    ConsentToAdverts();
    MakePopupsOnly();
    AdsManager::Init();
    garage = OpenGarage({User().GarageData().GetCar("g2")->DCar()});
    Answer("carSpeedupRepair", R"({"carDetails": {"name": "escort", "damage": 30, "next": 1800000100, "changeInterval": 300}})");
  }
  void ConsentToAdverts() {
    Answer("profileSetGDPRSettings", R"({"gdprSettings": {"consentedToTerms": 1}})");
    AwaitSuccess([&](auto answer) {
      User().SettingsData().SetGDPRConsent({.hasConsentedTerms = true, .hasSeenUnderageShopMessage = true}, answer);
    });
  }
  // Opens the offer to shorten the repair, and presses a button of it.
  void AnswerOffer(const char* button) {
    Press(*garage, "RepairInfo");
    const Ref<UIPopupBase> offer = OpenPopup(UIPopupType::Garage_Rush);
    ASSERT_TRUE(offer);
    Press(*offer, button);
    EXPECT_TRUE(world::Await([&] { return !offer; })) << "the offer stays open";
    world::Play(1);
  }
  float ShownCondition() const {  // 0 to 1
    return RectOf(*garage->object->FindDescendant("RepairInfo")->FindDescendant("BarFill")).AnchorMax().x;
  }
};

TEST_F(RepairWithAdverts, AnAdvertShortensTheRepair) {
  AnswerOffer("BtnWatchAd");
  EXPECT_NEAR(ShownCondition(), .7f, .01f);
  EXPECT_EQ(Sent("carSpeedupRepair")["carID"].ToText(), "g2");
}

TEST_F(RepairWithAdverts, ClosingTheOfferChangesNothing) {
  const float conditionBefore = ShownCondition();
  AnswerOffer("CloseButton");
  EXPECT_NEAR(ShownCondition(), conditionBefore, .01f);
  EXPECT_TRUE(Sent("carSpeedupRepair").IsNone());
}

// ---- new players

TEST_F(CarCare, TheFirstRepairsAreFree) {
  Start(existingPlayer);
  // Repairs are free until this tutorial is complete.
  User().TutorialData().SetTutorialProgress(Tutorial::VersusRace2, VersusStep::DriveRace);
  MakePopupsOnly();
  const auto escort = User().GarageData().GetCar("g2");
  int answers = 0;
  GarageRushPopup::ShowRushRepairPopup(escort, Then([&](Ref<UIPopupBase>) { ++answers; }));
  world::Play(1);
  EXPECT_TRUE(Sent("carRepairNow").IsNone()) << "a conversation comes before the repair";
  Answer("carRepairNow", R"({"carDetails": {"name": "escort", "damage": 0}})");
  UIPopupManager::Instance()->GetPopupInstance<UI::Popups::ConversationPopup>(UIPopupType::Conversation)->ClosePopup();
  EXPECT_TRUE(world::Await([&] { return answers == 1; }));
  EXPECT_EQ(escort->Damage(), 0);
  EXPECT_EQ(Sent("carRepairNow")["items"]["c_Cash"].AsInt(), 0);
}
