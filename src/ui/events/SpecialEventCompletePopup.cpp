#include "ui/events/SpecialEventCompletePopup.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "game/data/sheets/cars/HeroCarsMovieInfo.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/Copy/EventComplete.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/DynamicHeadline.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/CarPIBar.h"
#include "ui/garage/GarageCarPopup.h"
#include "ui/home/Header.h"
#include "ui/home/HomeScreen.h"

using namespace engine;

namespace UI::Popups {

REGISTER(SpecialEventCompletePopup);

void SpecialEventCompletePopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(headlineLabelTop);
  FIELD(headlineLabelBot);
  FIELD(messageLabelTop);
  FIELD(messageLabelBot);
  FIELD(model);
  FIELD(manufacturer);
  FIELD(headline);
  FIELD(bottomHeadline);
  FIELD(caseImage);
  FIELD(character);
  FIELD(carImage);
  FIELD(background);
  FIELD(claimButton);
  FIELD(okButton);
  FIELD(customizeButton);
  FIELD(nextButton);
  FIELD(winButtons);
  FIELD(carDetails);
  FIELD(case_);
  FIELD(performanceIndexInfo);
}

void SpecialEventCompletePopup::AtCreation() {
  UIPopupBase::AtCreation();
  for (auto& button : {claimButton, okButton, nextButton}) button->onClick.Add<&SpecialEventCompletePopup::ClosePopup>(this);
  customizeButton->onClick.Add<&SpecialEventCompletePopup::OnCustomizeClicked>(this);
  background->SetTexture(Assets::LoadTexture(ResourceDirectory::uiBackgrounds, "SpecialEvent_Background"));
  ResponsiveOrientationTrigger::OnChanged.Add<&SpecialEventCompletePopup::OnOrientationChanged>(this);
}

void SpecialEventCompletePopup::AtDestruction() {
  for (auto& image : {background, character, carImage, caseImage}) Assets::UnloadResourcesTexture(image);
  UIPopupBase::AtDestruction();
}

void SpecialEventCompletePopup::OpenWith(const std::any& argument, ClosedCallback closed) {
  result = std::any_cast<const SeriesResult&>(argument);
  OnInitialise(Then([result = result, closed](Ref<UIPopupBase> popup) {
    closed(popup);
    const bool opensWorkshop = popup.As<SpecialEventCompletePopup>()->opensWorkshop;
    if (result.isWon && !opensWorkshop) ShowPointsSince(result.previousLevelPoints);
  }));
  SetUp();
}

// ---- contents

void SpecialEventCompletePopup::SetUp() {
  car = result.series->SpecialEvent()->EventCar();
  if (!car) return ClosePopup();  // a newer series, with a car that this version of the game doesn't know
  carImage->SetTexture(Assets::LoadTexture(ResourceDirectory::uiSeries, "Hero" + car->id + "Car"));
  ShowCharacter();
  if (result.isWon) SetUpWin();
  else SetUpLoss();
  ShowHeadline(IsPortrait());
  headline->Animate({.delay = .5f, .force = true});
}

// Shows the story character whom the data sheet HeroCarsMovieInfo assigns to the car.
void SpecialEventCompletePopup::ShowCharacter() {
  const auto movieInfo = Data_Cars::HeroCarsMovieInfo().Item(car->id);
  if (!movieInfo) return;
  const auto mood = result.isWon ? DStoryCharacter::eMood::Glad : DStoryCharacter::eMood::Sorry;
  if (const Row<DStoryCharacter> storyCharacter = Data_UI::Character().Item(movieInfo->character).Get())
    character->SetTexture(storyCharacter->GetCharacterImage(mood));
}

void SpecialEventCompletePopup::SetUpWin() {
  case_->SetActive(false);
  claimButton->object->SetActive(false);
  okButton->object->SetActive(false);
  winButtons->SetActive(true);
  carDetails->SetActive(true);

  // The car keeps the upgrades that were bought while it was on loan.
  const auto ownedCar = ::Garage().GetTypeOfCarFromGarage(car, LoanedCars::Exclude);
  performanceIndexInfo->SetValue(car, ownedCar ? ownedCar->GetUpgradeLevel() : 0);
  model->SetText(ToUpper(car->NameSplit()));
  manufacturer->SetText(car->manufacturer ? car->manufacturer->copy() : "");
  messageLabelTop->SetText(UICopy::EventComplete_Ombrel()->Vars(result.series->GetRacesTotal()));
  messageLabelBot->SetText(UICopy::EventComplete_OwnIt()->Vars(car->NameSplit()));
}

void SpecialEventCompletePopup::SetUpLoss() {
  const auto consolationCase = Cases().GetNextPendingInstantCase();
  const bool hasCase = result.series->HasConsolationCase() && consolationCase;
  winButtons->SetActive(false);
  carDetails->SetActive(false);
  case_->SetActive(hasCase);
  claimButton->object->SetActive(hasCase);
  okButton->object->SetActive(!hasCase);
  if (hasCase) caseImage->SetTexture(consolationCase->Case->GetTexture());
  messageLabelTop->SetText(UICopy::EventComplete_TooBad()->Vars(car->NameSplit()));
  messageLabelBot->SetText((hasCase ? UICopy::EventComplete_Reward() : UICopy::EventComplete_BetterLuck())->copy());
}

// ---- headline

// Shows the headline on two lines, or on one if the player has won and the screen is in landscape. The texts have a part for each
// line.
void SpecialEventCompletePopup::ShowHeadline(bool isPortrait) {
  const std::vector<std::string> parts = (result.isWon ? UICopy::EventComplete_ItsYours() : UICopy::EventComplete_Over())->Split();
  const bool isOneLine = result.isWon && !isPortrait;
  headlineLabelTop->SetText(isOneLine ? Norv::Extensions::Trim(parts[0]) + " " + parts[1] : parts[0]);
  headlineLabelBot->SetText(isOneLine ? "" : parts[1]);
  // Hides the second line, which is still visible after a rotation from portrait.
  if (isOneLine) bottomHeadline->AnimateDisappear({.speedMultiplier = 4, .allowAnimateInFollowOn = true});
}

void SpecialEventCompletePopup::OnOrientationChanged(bool isPortrait) {
  ShowHeadline(isPortrait);
  headline->Animate();
}

// ---- after the popup. A won car adds level points. The home screen shows the gain after the popup, or after the visit to the
// workshop if the player goes there first.

// Shows the gained level points as icons that fly from the Events tab to the header.
void SpecialEventCompletePopup::ShowPointsSince(int previousPoints) {
  const int gained = Storage::User().LevelPoints() - previousPoints;
  const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (gained <= 0 || !home) return;
  const Ref<Transform> eventsTab = home->mainNav->GetButtonRT(MainNavModules::Events);
  Header::CurrencyShower(eCurrencyType::Power, gained, {.start = eventsTab, .showOverPopup = true, .withTextAnimation = true});
}

void SpecialEventCompletePopup::OnCustomizeClicked() {
  GarageCarPopupSettings settings;
  settings.GarageViewData.SelectedCar = car;
  settings.GarageViewData.Mode = GarageCarViewData::ViewMode::Customize;
  // Shows the level points only once the workshop is closed: a level-up would interrupt the player there.
  settings.OnClosed = Then([points = result.previousLevelPoints](auto) { ShowPointsSince(points); });
  opensWorkshop = bool(GarageCarPopup::Open(settings));
  ClosePopup();
}

}  // namespace UI::Popups
