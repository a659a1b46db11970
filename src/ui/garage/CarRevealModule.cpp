#include "ui/garage/CarRevealModule.h"
#include "core/QuonLog.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/cars/HeroCarsMovieInfo.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Copy/CarReveal.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/UserTutorialData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/assets/ResourceDirectory.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"
#include "ui/garage/CarEventInfo.h"
#include "ui/garage/CarHeroUpgradeInfo.h"
#include "ui/garage/CarInfo.h"

using namespace engine;
using UI::Popups::ConversationPopup, KovraAudio::AudioManager;

namespace UI::Garage {

REGISTER(CarRevealModule);

Static<std::deque<CarRevealModule::RevealCarData>> CarRevealModule::revealCars;

void CarRevealModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(headlineGroup);
  FIELD(headline);
  FIELD(skipButton);
  FIELD(badgeGroup);
  FIELD(rarityBadge);
  FIELD(rarityText);
  FIELD(carTypeIcon);
  FIELD(carTypeText);
  FIELD(infoGroup);
  FIELD(lensFlare);
  FIELD(carInfo);
  FIELD(onLoanIndicator);
  FIELD(carTypeDescription);
  FIELD(carHeroInfo);
  FIELD(movieSeenItContainer);
  FIELD(movieTitleImage);
  FIELD(drivers);
  FIELD(talkPortrait);
  FIELD(talkLandscape);
  FIELD(nextButton);
  FIELD(customizeButton);
  CALL(OnSkipButtonPressed);
  CALL(OnNextButtonPressed);
  CALL(OnCustomizeButtonPressed);
}

void CarRevealModule::AtCreation() {
  UIModule::AtCreation();
  ResponsiveOrientationTrigger::OnChanged.Add<&CarRevealModule::PlaceConversation>(this);
}

// ---- the queue of cars

void CarRevealModule::RegisterRevealCar(Row<DCar> car) { QueueReveal({*car->GetDefaultDescriptor()}); }
void CarRevealModule::RegisterRevealCar(const std::string& carData) { QueueReveal({Descriptor(carData)}); }

void CarRevealModule::RegisterRevealCar(Shared<UserCarData> car) {
  if (!car) return QuonLog::LogError("CarRevealModule::RegisterRevealCar passed Car is null");
  const Row<DCar> data = car->CarCustomiseData().CarData();
  const UserGarageData& garage = Storage::User().GarageData();
  const bool isOwned = garage.IsCarInGarage(data, LoanedCars::Exclude);
  const bool isOnlyOnLoan = !isOwned && garage.IsCarInGarage(data, LoanedCars::Include);
  QueueReveal({.VehicleDescriptor = car->CarCustomiseData(), .IsSpecialCar = isOnlyOnLoan});
}

void CarRevealModule::QueueReveal(const RevealCarData& car) {
  const Row<DCar> data = car.CarData();
  if (!data) return QuonLog::LogError("CarRevealModule: the look of a new car doesn't say which car it is");
  const std::string look = car.VehicleDescriptor.Serialize();
  if (std::ranges::any_of(revealCars, [&](auto& other) { return other.VehicleDescriptor.Serialize() == look; })) return;
  revealCars.push_back(car);
  // "0" and "1" are always the same, but the analytics expect a label of three parts.
  Data_Common::Tracking().Event_Garage()->LogEvent({.action = {"Reveal"}, .label = {data->en, "0", "1"}});
}

// ---- before and during the reveal

void CarRevealModule::ShowOn(Ref<CarRevealManager> to) {
  stage = to;
  stage->OnCarRevealLights.Add<&CarRevealModule::OnCarRevealLights>(this);
  stage->OnCarRevealEnd.Add<&CarRevealModule::OnCarRevealEnd>(this);
  GetRevealCar();
  Fader::FadeToClear(.5f);
}

void CarRevealModule::GetRevealCar() {
  if (infoRoutine) infoRoutine->Stop();  // the routine may still show the previous car's texts
  goToGarage = false;
  if (revealCars.empty()) {
    QuonLog::LogError("Got to car reveal without a car. How did this happen?");
    return UIScreenManager::SwitchScreen(UIScreenType::Home, {.forceIfTransitioning = true, .recordScreenHistory = false});
  }
  TakeNextCar();
  const Row<DCar> car = currentRevealCar.CarData();
  ShowTexts(car);
  LoadMovie(car);
  HideUntilRevealed();
  ShowHeadline();

  Data_Audio::music().MusicMain()->Stop();
  Data_Audio::sounds().UIGarageAmbience()->Play();  // otherwise there would be silence while the player reads on after the reveal

  stage->SetCar(currentRevealCar.VehicleDescriptor);
  stage->StartReveal(car->IsHeroUnlocked());
  if (!stage->Vehicle()) stage->SkipToEnd();  // the car couldn't be built: only its name is shown
}

void CarRevealModule::TakeNextCar() {
  constexpr int tutorialCars = 2;  // number of first cars whose reveal can't be skipped; a character may introduce them
  currentRevealCar = revealCars.front();
  revealCars.pop_front();
  inCarRevealTutorial = Storage::User().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include) <= tutorialCars;
}

// What stands beside the car's name depends on the car:
//   one of a new player's first cars   a character talks about it if it is a muscle or street car, see GetConversation
//   a hero car                         its bonus for other cars; also the film in which it was seen, unless a character talks
//   any other car                      a description of its type
void CarRevealModule::ShowTexts(Row<DCar> car) {
  const bool isHero = car->IsHeroUnlocked();
  carInfo->SetCar(car);
  carTypeText->SetText(ToUpper(DCar::GetCarTypeCopy(car->carType)->copy()));
  rarityText->SetText(ToUpper(car->GetRarityName()));
  carTypeDescription->SetText(car->GetCarTypeDescription());
  carTypeIcon->SetSprite(car->GetCarTypeIcon());
  rarityBadge->SetSprite(car->GetCarCardRarityBadgeImage());
  carTypeDescription->object->SetActive(!isHero && !GetConversation());
  carHeroInfo->object->SetActive(isHero);
  if (isHero) carHeroInfo->Initialize(car);
}

// Loads the title of the film in which a hero car was seen. It stays hidden until the reveal is over.
void CarRevealModule::LoadMovie(Row<DCar> car) {
  movieSeenItContainer->SetActive(false);
  Assets::UnloadResourcesTexture(movieTitleImage);
  if (!car->IsHeroUnlocked()) return;
  const auto movie = Data_Cars::HeroCarsMovieInfo().Item(car->id);
  if (!movie) return;
  movieTitleImage->SetTexture(Assets::LoadTexture(ResourceDirectory::uiMovieLogos, movie->movieId));
  drivers->SetText(movie->copy());
}

void CarRevealModule::HideUntilRevealed() {
  for (const Ref<engine::CanvasGroup>& group : {badgeGroup, infoGroup}) {
    Tween::KillAll(group);  // the texts of the previous car may still be fading in
    group->SetAlpha(0);
    group->SetBlocksTouches(false);
  }
  Tween::KillAll(headlineGroup);
  headlineGroup->SetAlpha(0);
  onLoanIndicator->object->SetActive(false);
  skipButton->object->SetActive(!inCarRevealTutorial);
  nextButton->object->SetActive(false);
  customizeButton->object->SetActive(false);
}

void CarRevealModule::ShowHeadline() {
  const bool isFirstCar = Storage::User().GarageData().GetNumberOfCarsInGarage(LoanedCars::Include) == 1;
  headline->SetText((isFirstCar ? UICopy::CarReveal_TrainingReward() : UICopy::CarReveal_NewCar())->copy());
  Tween::Fade(headlineGroup, 1, .4f)->SetDelay(1)->SetUnscaled();
}

void CarRevealModule::OnCarRevealLights() {
  Tween::Fade(badgeGroup, 1, .3f)->SetUnscaled();
  Tween::CompleteAndKillAll(&rarityBadge->rect);  // a skip during the last shot sends this event a second time
  Tween::Scale(&rarityBadge->rect, 0, .45f)->From()->SetEase(Ease::OutBack)->SetUnscaled();
}

// ---- after the reveal

void CarRevealModule::OnCarRevealEnd() {
  skipButton->object->SetActive(false);
  infoRoutine = StartRoutine(RevealInfo());
}

Routine CarRevealModule::RevealInfo() {
  Tween::KillAll(headlineGroup);  // if the player skipped the reveal at once, the headline would still fade in
  Tween::Fade(headlineGroup, 0, .25f)->SetUnscaled();
  co_await RealSeconds(.5f);
  SlideInPanels();
  ShowButtons();
  co_await RealSeconds(.5f);
  onLoanIndicator->object->SetActive(currentRevealCar.IsSpecialCar);
  if (currentRevealCar.IsSpecialCar) onLoanIndicator->Bind(currentRevealCar.CarData());
  if (GetConversation()) StartConversation();
}

void CarRevealModule::SlideInPanels() {
  infoGroup->SetBlocksTouches(true);
  Tween::Fade(infoGroup, 1, .3f)->SetUnscaled();
  carInfo->AnimateIn();
  Tween::CompleteAndKillAll(lensFlare);
  Tween::AnchorMoveX(lensFlare, 2 * lensFlare->Width(), .43f)->SetRelative()->From()->SetUnscaled();

  const bool hasSpeaker = bool(GetConversation());  // the speaker takes the place of the film
  movieSeenItContainer->SetActive(movieTitleImage->GetTexture() && !hasSpeaker);
  for (const Ref<SceneObject>& panel : {movieSeenItContainer, Ref(carHeroInfo->object), Ref(carTypeDescription->object)})
    if (panel->IsSwitchedOn()) AnimationHelper::AnimateInPanel(RectOf(panel), {.verticalDistance = -100})->SetUnscaled();
}

void CarRevealModule::ShowButtons() {
  nextButton->object->SetActive(true);
  nextButton->PlayRevealAnimation();
  const bool canCustomize = !inCarRevealTutorial && !currentRevealCar.CarData()->IsHeroUnlocked() && !HasCarsToReveal();
  if (!canCustomize) return;
  customizeButton->object->SetActive(true);
  customizeButton->PlayRevealAnimation();
}

void CarRevealModule::StartConversation() {
  // The buttons of this screen have to stay usable, so the popup ignores input.
  conversationPopup = ConversationPopup::ShowConversationPopup(GetConversation(), {.IgnoreInput = true});
  PlaceConversation(IsPortrait());
}

// Returns what a character says about a new player's car of this type. Null if a written text replaces it.
Row<DConvoData> CarRevealModule::GetConversation() const {
  auto& lines = Data_UI::TutorialPopup();
  const eCarType type = currentRevealCar.CarData()->carType;
  if (inCarRevealTutorial && type == eCarType::Muscle) return lines.Tutorial_FirstCar_Muscle();
  if (inCarRevealTutorial && type == eCarType::Street) return lines.Tutorial_FirstCar_Street();
  return nullptr;
}

void CarRevealModule::PlaceConversation(bool isPortrait) {
  if (conversationPopup && conversationPopup->currentPanel)
    conversationPopup->currentPanel->ChangePanelSize(isPortrait ? talkPortrait : talkLandscape);
}

// ---- buttons

void CarRevealModule::OnSkipButtonPressed() {
  if (!stage->CarRevealEnded()) HandleNextButton();
}

void CarRevealModule::OnNextButtonPressed() { HandleNextButton(); }

void CarRevealModule::OnCustomizeButtonPressed() {
  goToGarage = true;
  HandleNextButton();
}

void CarRevealModule::HandleNextButton() {
  if (!stage->CarRevealEnded()) {
    stage->SkipToEnd();
    return Data_Audio::sounds().UILogoShow()->Play();
  }
  Data_Audio::sounds().UILogoHide()->Play();
  if (conversationPopup) conversationPopup->ClosePopup();
  if (HasCarsToReveal()) GetRevealCar();
  else GoToNextScreen();
}

// ---- after the last car

static bool CameFromGarage() {
  const std::any tag = UIScreenManager::LastScreenHistory();
  const auto* home = std::any_cast<HomeHistoryTag>(&tag);
  return UIScreenManager::LastScreen() == UIScreenType::Home && home && home->index == MainNavModules::Garage;
}

// Opens the first of these that applies: the choice of a name, the car's event, the rewards of a new level, the garage, a further
// bonus, the store if it has new offers, or the previous screen.
void CarRevealModule::GoToNextScreen() {
  Data_Audio::sounds().UIGarageAmbience()->Stop();
  AudioManager::PlayMainMusic();
  if (Storage::User().TutorialData().ShouldShowNameSelection()) return UIScreenManager::SwitchScreen(UIScreenType::Login);

  // A car from an event leads back to the event.
  if (const auto event = Storage::User().ProgressData().GetSpecialEventClaimedCase())
    return GoHome(MainNavModules::Events, event->GameMode());
  if (currentRevealCar.IsSpecialCar) return GoHome(MainNavModules::Events, Storage::User().ProgressData().currentGameMode);

  if (Storage::User().ShowLevelUpIfPending({.recordScreenHistory = false})) return;
  if (goToGarage || CameFromGarage()) return GoHome(MainNavModules::Garage, currentRevealCar.CarData());

  // After a bonus at the start of the game, another bonus may follow, or tutorials that have to continue.
  if (UIScreenManager::LastScreen() == UIScreenType::UserStart)
    return UIScreenManager::SwitchScreen(UIScreenType::UserStart, {.forceIfTransitioning = true, .recordScreenHistory = false});
  if (Storage::User().StoreData().CanShowNewOffers())
    return GoHome(MainNavModules::Store, Storage::User().StoreData().GetNewOffer());
  GoBack();
}

// Returns to the previous screen, or home if that was a race or a training, which is over.
void CarRevealModule::GoBack() {
  const UIScreenType lastScreen = UIScreenManager::LastScreen();
  const bool isLastScreenOver = lastScreen == UIScreenType::None || lastScreen == UIScreenType::Game ||
      lastScreen == UIScreenType::GameEnd || lastScreen == UIScreenType::Training;
  if (isLastScreenOver) UIScreenManager::SwitchScreen(UIScreenType::Home, {.recordScreenHistory = false});
  else UIScreenManager::SwitchToPreviousScreen();
}

}  // namespace UI::Garage
