/*
 * Shows how a series has ended: a win with the car's details, or a loss with a possible
 * consolation case. OpenWith stores the result, hands over what happens at closing, and then calls
 * SetUp, which looks up the car and branches into SetUpWin or SetUpLoss. After a win, the gained
 * level points are shown when the popup closes or, if the player goes on to customize the car,
 * when the garage closes. leadsToWorkshop carries that decision from OnCustomizeClicked to the
 * closing callback.
 */
#include "ui/events/SpecialEventPopups.h"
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
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/PerformanceDisplay.h"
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

// Shows the level points that the player has gained as a shower of icons from the Events tab. before: the points until then.
static void ShowPointsSince(int before) {
  // With 120 points before and 150 now, the shower shows 30. Nothing is shown without a gain, or
  // if the home screen isn't the current one, since the icons start from its Events button.
  const int gained = Storage::User().LevelPoints() - before;
  const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (gained <= 0 || !home) return;
  Header::Shower shower;
  shower.start = home->mainNav->GetButtonRT(MainNavModules::Events);
  shower.showOverPopup = shower.withTextAnimation = true;
  Header::CurrencyShower(eCurrencyType::Power, gained, shower);
}

void SpecialEventCompletePopup::OpenWith(const std::any& shown, ClosedCallback closed) {
  const auto& end = std::any_cast<const SeriesEnd&>(shown);
  series = end.series;
  isHeroWin = end.isWon;
  pointsBefore = end.pointsBefore;
  // The callback has to be handed over before SetUp, which closes the popup at once if it finds no
  // car. It holds its own copy of the result, and calls the caller's callback before it starts the
  // shower.
  OnInitialise(Then([end, closed](Ref<UIPopupBase> popup) {
    closed(popup);
    if (end.isWon && !popup.As<SpecialEventCompletePopup>()->leadsToWorkshop) ShowPointsSince(end.pointsBefore);
  }));
  SetUp();
}

void SpecialEventCompletePopup::AtCreation() {
  UIPopupBase::AtCreation();
  for (auto& button : {claimButton, okButton, nextButton}) button->onClick.Add<&SpecialEventCompletePopup::ClosePopup>(this);
  customizeButton->onClick.Add<&SpecialEventCompletePopup::OnCustomizeClicked>(this);
  background->SetTexture(Assets::LoadTexture(ResourceDirectory::uiBackgrounds, "SpecialEvent_Background"));
  // OnChanged is static and outlives the popup, so AtDestruction has to remove this handler.
  // Otherwise the next turn of the screen would call a destroyed object.
  ResponsiveOrientationTrigger::OnChanged.Add<&SpecialEventCompletePopup::OnShapeChanged>(this);
}
void SpecialEventCompletePopup::AtDestruction() {
  ResponsiveOrientationTrigger::OnChanged.Remove<&SpecialEventCompletePopup::OnShapeChanged>(this);
  if (background->GetTexture()) Assets::UnloadResourcesTexture(background);
  UIPopupBase::AtDestruction();
}

void SpecialEventCompletePopup::SetUp() {
  car = series ? Data_Cars::car().Item(series->SpecialEvent()->eventCar).Get() : nullptr;
  // SetUpWin and SetUpLoss read the car without a check, so they may only run past this line.
  if (!car) return ClosePopup();
  // Without a film row for this car, the character and the car picture keep the textures they
  // have.
  if (const auto film = Data_Cars::HeroCarsMovieInfo().Item(car->id)) {
    if (const Row<DStoryCharacter> host = Data_UI::Character().Item(film->character).Get())
      character->SetTexture(host->GetCharacterImage(isHeroWin ? DStoryCharacter::eMood::Glad : DStoryCharacter::eMood::Sorry));
    carImage->SetTexture(Assets::LoadTexture(ResourceDirectory::uiSeries, "HeroEscortCar"));
  }
  if (isHeroWin) SetUpWin();
  else SetUpLoss();
  ShowHeadline(ResponsiveOrientationTrigger::currentOrientIsPortrait());
  headline->Animate(.5f, true);
}

void SpecialEventCompletePopup::SetUpWin() {
  case_->SetActive(false);
  claimButton->object->SetActive(false);
  okButton->object->SetActive(false);
  winButtons->SetActive(true);
  carDetails->SetActive(true);
  const auto own = ::Garage().GetTypeOfCarFromGarage(car, false);  // with the upgrades that were bought while the car was on loan
  performanceIndexInfo->SetValue(car, own ? own->GetUpgradeLevel() : 0);
  model->SetText(ToUpper(car->NameSplit()));
  manufacturer->SetText(car->manufacturer ? car->manufacturer->copy() : "");
  messageLabelTop->SetText(UICopy::EventComplete_Ombrel()->Vars(series->GetRacesTotal()));
  messageLabelBot->SetText(UICopy::EventComplete_OwnIt()->Vars(car->NameSplit()));
}

void SpecialEventCompletePopup::SetUpLoss() {
  const auto consolation = Cases().GetNextPendingInstantCase();
  // Both are needed: the series has to offer a consolation case, and one has to be pending.
  // Otherwise the OK button replaces the claim button, and consolation, which may be null, isn't
  // read.
  const bool hasCase = series->HasConsolationCase() && consolation;
  winButtons->SetActive(false);
  carDetails->SetActive(false);
  case_->SetActive(hasCase);
  claimButton->object->SetActive(hasCase);
  okButton->object->SetActive(!hasCase);
  if (hasCase) caseImage->SetTexture(consolation->Case->GetTexture());
  messageLabelTop->SetText(UICopy::EventComplete_TooBad()->Vars(car->NameSplit()));
  messageLabelBot->SetText((hasCase ? UICopy::EventComplete_Reward() : UICopy::EventComplete_BetterLuck())->copy());
}

// In landscape, the headline of a win fits on one line.
void SpecialEventCompletePopup::ShowHeadline(bool isPortrait) {
  // The copy has to split into at least two parts, as both are read without a check. A win in
  // landscape joins them in the top label and empties the bottom one; a loss keeps two lines in
  // both orientations.
  const std::vector<std::string> parts = (isHeroWin ? UICopy::EventComplete_ItsYours() : UICopy::EventComplete_Over())->Split();
  const bool isOneLine = isHeroWin && !isPortrait;
  headlineLabelTop->SetText(isOneLine ? parts[0] + " " + parts[1] : parts[0]);
  headlineLabelBot->SetText(isOneLine ? "" : parts[1]);
  if (isOneLine) bottomHeadline->AnimateDisappear(0, 4, true);
}
void SpecialEventCompletePopup::OnShapeChanged(bool isPortrait) {
  ShowHeadline(isPortrait);
  headline->Animate();
}

void SpecialEventCompletePopup::OnCustomizeClicked() {
  GarageCarPopupSettings settings;
  settings.GarageViewData.SelectedCar = car;
  settings.GarageViewData.Mode = GarageCarViewData::ViewMode::Customize;
  // Deferred until the garage is closed, since a new level would interrupt the visit.
  settings.OnClosed = Then([before = pointsBefore](auto) { ShowPointsSince(before); });
  // Has to be set before ClosePopup, as the closing callback reads it. If the garage doesn't open,
  // it becomes false, and the points are shown when this popup closes.
  leadsToWorkshop = bool(GarageCarPopup::Open(settings));
  ClosePopup();
}

}  // namespace UI::Popups
