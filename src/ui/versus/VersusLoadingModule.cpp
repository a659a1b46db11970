#include "ui/versus/VersusLoadingModule.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/render/Texture.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/events/OpponentData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/race/session/RaceLoader.h"
#include "game/race/session/RacePreparation.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/home/Header.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/RaceListModule.h"
#include "ui/versus/VersusEnvironmentManager.h"
#include "ui/versus/VersusInfoItem.h"
#include "ui/versus/VersusTierIcon.h"

using namespace engine;
using UI::Fader, UI::Header, UI::Popups::MessagePopup;

REGISTER(VersusLoadingModule);

void VersusLoadingModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(mVersusEnvironment);
  FIELD(m_LeagueTierIcon);
  FIELD(m_StateText);
  FIELD(m_PlayerItem);
  FIELD(m_landscapePlayerItem);
  FIELD(m_OpponentItemTemplate);
  FIELD(m_landscapeItemTemplate);
  FIELD(m_CarImage);
  FIELD(m_BackButton);
  CALL(OnBackPressed);
}

void VersusLoadingModule::AtCreation() {
  UIModule::AtCreation();
  m_OpponentItemTemplate->object->SetActive(false);
  m_landscapeItemTemplate->object->SetActive(false);
}
void VersusLoadingModule::AtEnable() {
  ResponsiveOrientationTrigger::OnChanged.Add<&VersusLoadingModule::OnOrientationChanged>(this);
}
void VersusLoadingModule::AtDisable() {
  ResponsiveOrientationTrigger::OnChanged.Remove<&VersusLoadingModule::OnOrientationChanged>(this);
}
void VersusLoadingModule::OnOrientationChanged(bool isPortrait) { mVersusEnvironment->ResetCarPositions(isPortrait); }

// ---- opening and closing

void VersusLoadingModule::OnOpen() {
  UIModule::OnOpen();
  Header::SetInfoPanelVisible(false);
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) home->SetBottomNavbarVisible(false);
  const Row<DVersus> mode = dynamic_cast<DVersus*>(Progress().currentGameMode.Get());
  mVersusInfo = mode ? mode->GetInfo() : nullptr;
  mFindOpponentsRetryDelay = 0;
  mFindingOpponents = false;
  if (!mVersusInfo) {
    LogError("VersusLoadingModule::OnOpen: the current game mode has no versus races");
    Tween::Delay(0, To<&VersusLoadingModule::Leave>(this));  // leaves in the next frame, since the module is still opening
    return;
  }

  m_LeagueTierIcon->SetFromLeague(mVersusInfo->CurrentLeague());
  m_StateText->SetText("");
  m_BackButton->SetActive(!Storage::User().TutorialData().IsInRestrictedTutorial());
  mPlayerCarData = mode->GetPlayerCarData(Progress().currentRace);
  ShowPlayer();
  Fader::GotoBlack();
  mOpening = StartRoutine(PlayOpening());
}

void VersusLoadingModule::ShowPlayer() {
  m_PlayerItem->object->SetActive(bool(mPlayerCarData));
  m_landscapePlayerItem->object->SetActive(bool(mPlayerCarData));
  m_CarImage->SetEnabled(false);
  if (!mPlayerCarData) return;
  m_PlayerItem->ShowPlayer(*mPlayerCarData);
  m_landscapePlayerItem->ShowPlayer(*mPlayerCarData);
  CarThumbs::ShowLarge(m_CarImage, mPlayerCarData->CarCustomiseData());
}

Routine VersusLoadingModule::PlayOpening() {
  const Ref<engine::RectTransform> card = &m_landscapePlayerItem->rect;
  Tween::CompleteAndKillAll(card);
  constexpr float cardDelay = 2.5f;  // s; the card appears after the camera pan, which takes 2.4 s
  Tween::Scale(card, 0, .2f)->From()->SetDelay(cardDelay)->SetEase(Ease::OutExpo)->SetUnscaled();
  object->Get<Animator>()->Play("Reveal");
  mVersusEnvironment->PlayCameraPan();
  co_await Fader::WaitFadeToClear(1);
  StartFindingOpponents();
}

void VersusLoadingModule::OnClose() {
  const bool wasOpen = isActive;  // OnClose is also called while the module is closed
  UIModule::OnClose();
  if (mOpening) mOpening->Stop();
  StopRaceStartup();
  // Stops the search: a late answer could replace the server's id of the race that the player has started meanwhile.
  if (mFindingOpponents) mVersusInfo->StopSearching();
  mFindingOpponents = false;
  if (Fader::IsFaderOnScreen()) Fader::FadeToClear(.2f);
  if (!wasOpen) return;

  if (!UIScreenManager::Transitioning()) ForgetMission();
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (!home) return;
  home->SetBottomNavbarVisible(true);
  Header::SetInfoPanelVisible(true);
}

// A player who goes back no longer races for the mission, unless its race is already loading.
void VersusLoadingModule::ForgetMission() {
  const Ref<RaceLoader> loader = RaceLoader::InstanceOrDefault();
  const bool isLoading = loader && loader->CurrentMission() && loader->CurrentMission() == Progress().currentMission;
  if (!isLoading) Progress().currentMission = nullptr;
}

void VersusLoadingModule::OnBackPressed() {
  if (m_BackButton->IsActive()) Leave();
}

void VersusLoadingModule::Leave() {
  if (IsDestroyed()) return;
  SetVisible(false, Transition::Animated);
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>())
    home->RaceModule()->RaceListModule()->SetVisible(true, Transition::Animated);
}

// ---- the search

void VersusLoadingModule::StartFindingOpponents() {
  if (!IsDestroyed() && object->IsActive()) StartRoutine(FindOpponents());
}

Routine VersusLoadingModule::FindOpponents() {
  while (mFindingOpponents || UIPopupManager::IsAnyPopupOpen()) co_await NextFrame();
  mFindingOpponents = true;
  StopRaceStartup();
  m_StateText->SetText(UICopy::Setup_Versus_Searching()->copy());
  m_StateText->SetColor(UIColors::Font_White);
  if (mFindOpponentsRetryDelay > 0) co_await RealSeconds(mFindOpponentsRetryDelay);

  // Reports the result of the last race first: when a search begins, the server ends any race that is still open, without a result.
  if (!RaceSettlement::IsSettled()) co_await RaceSettlement::Settle();
  if (!RaceSettlement::IsSettled()) {
    while (UIPopupManager::IsAnyPopupOpen()) co_await NextFrame();  // a message explains the failure
    mFindingOpponents = false;
    AskToRetry();
    co_return;
  }
  const bool isRaceForgotten = !mVersusInfo->Race();  // the server's answer to the last result may have reloaded the profile
  if (isRaceForgotten) mVersusInfo->SetInitialVersusRace();

  constexpr float additionalDelay = 3;  // seconds by which the waiting time grows with each attempt
  mFindOpponentsRetryDelay = std::min(mFindOpponentsRetryDelay + additionalDelay, MaxFindOpponentsRetryDelay);
  mVersusInfo->LoadVersusOpponents(To<&VersusLoadingModule::OnFindOpponentsResponse>(this));
}

void VersusLoadingModule::OnFindOpponentsResponse(Row<DServerCall> item, int error) {
  mFindingOpponents = false;
  if (IsDestroyed() || !object->IsActive()) return;
  switch (error) {
    case ErrorCode::SUCCESS: break;
    case ErrorCode::CALL_ERROR_ID_TIMEOUT: return AskToRetry();
    // These three errors need no message: the game simply searches again.
    case ErrorCode::CALL_ERROR_ID_NORESPONSE:
    case ErrorCode::CALL_ERROR_ID_CALL_IN_PROGRESS:
    case ErrorCode::INVENTORY_DECLINED_GOLD_EXCHANGE: return StartFindingOpponents();
    case ErrorCode::USER_DATA_NOT_READY:  // no race has been chosen, so a retry wouldn't help
      return ShowUnhandledError(item.Get(), error, {.callback = To<&VersusLoadingModule::Leave>(this)});
    default:  // the search continues once the player has closed the message
      return ShowUnhandledError(item.Get(), error, {.callback = To<&VersusLoadingModule::StartFindingOpponents>(this)});
  }

  const auto& opponents = mVersusInfo->Opponents();  // null where an opponent's data couldn't be read
  const bool hasOpponents =
      mVersusInfo->HasOpponents() && std::ranges::any_of(opponents, [](auto& driver) { return bool(driver); });
  if (!hasOpponents) return AskToRetry();
  const Row<DVersus> mode = dynamic_cast<DVersus*>(mVersusInfo->GameMode().Get());
  mode->opponents = opponents;
  mStartRace = StartRoutine(StartRace());
}

void VersusLoadingModule::AskToRetry() {
  const Ref<MessagePopup> popup = MessagePopup::ShowMessagePopup(
      Data_UI::MessagePopup().Versus_CannotLoadOpponent(), To<&VersusLoadingModule::OnOpponentSearchRetry>(this));
  if (!popup) StartFindingOpponents();  // waits until the open message is closed
}
void VersusLoadingModule::OnOpponentSearchRetry(Ref<UIPopupBase> popup) {
  const Ref<MessagePopup> message = popup.As<MessagePopup>();
  if (message && message->Response() == MessagePopup::MessageResponse::Confirm) StartFindingOpponents();
  else Leave();
}

// ---- the race

static int CarOfOpponent(size_t opponentIndex) { return int(opponentIndex) + 1; }  // car 0 is the player's

void VersusLoadingModule::StopRaceStartup() {
  if (mStartRace) mStartRace->Stop();
  for (auto* cards : {&mOpponentItems, &mUserItems}) {
    for (auto& card : *cards) card->object->Destroy();
    cards->clear();
  }
  mVersusEnvironment->DestroyVehicles();
}

std::vector<Ref<RunningRoutine>> VersusLoadingModule::StartBuildingCars() {
  VersusEnvironmentManager& environment = *mVersusEnvironment;
  std::vector<Ref<RunningRoutine>> cars;
  const auto build = [&](int index, const auto& look) {
    return environment.StartRoutine(environment.BindVehicleAsync(index, look.Serialize()));
  };
  // The first entry is the player's car. It is null if the race provides that car; co_await doesn't wait for null.
  cars.push_back(mPlayerCarData ? build(VersusEnvironmentManager::PlayerCar, mPlayerCarData->CarCustomiseData()) : nullptr);
  for (const VersusInfo::Opponent& opponent : mVersusInfo->Opponents())
    if (opponent) cars.push_back(build(int(cars.size()), opponent->CarDisplay()));
  return cars;
}

static Ref<VersusInfoItem> CreateCard(Ref<VersusInfoItem> cardTemplate, const OpponentLeaderboardData& opponent) {
  const auto card = cardTemplate->object->Copy(cardTemplate->object->Parent())->Get<VersusInfoItem>();
  card->ShowOpponent(opponent);
  return card;
}
void VersusLoadingModule::AddCards(const OpponentLeaderboardData& opponent) {
  mOpponentItems.push_back(CreateCard(m_OpponentItemTemplate, opponent));
  mUserItems.push_back(CreateCard(m_landscapeItemTemplate, opponent));
}

void VersusLoadingModule::RevealOpponent(size_t opponentIndex) {
  VersusInfoItem& portraitCard = *mOpponentItems[opponentIndex];
  VersusInfoItem& landscapeCard = *mUserItems[opponentIndex];
  portraitCard.object->SetActive(true);
  landscapeCard.object->SetActive(true);
  PlacePortraitCards();
  constexpr float nameDelay = .7f, nameDuration = .2f;  // s
  const float outsideX = -portraitCard.rect.Width() * 1.2f;
  Data_Audio::sounds().UIVersusLoader()->Play();  // swells until the name appears
  for (const auto& appearance :
      {Tween::AnchorMoveX(&portraitCard.rect, outsideX, nameDuration), Tween::Scale(&landscapeCard.rect, 0, nameDuration)})
    appearance->From()->SetDelay(nameDelay)->SetEase(Ease::OutExpo)->SetUnscaled();
  mVersusEnvironment->PlayVehicleReveal(CarOfOpponent(opponentIndex));
}

Routine VersusLoadingModule::IntroduceDrivers() {
  constexpr float revealInterval = 1.2f;  // s
  waits.Reset();
  const std::vector<Ref<RunningRoutine>> cars = StartBuildingCars();
  co_await cars[0];     // the player's car; also needed in portrait, since the device may be rotated
  if (!IsPortrait()) {  // in portrait, the player's car is a picture
    mVersusEnvironment->PlayVehicleReveal(VersusEnvironmentManager::PlayerCar);
    co_await waits.Wait(revealInterval);  // the opponents' cars are built meanwhile
  }

  size_t carIndex = 1;  // the first one is the player's
  for (const VersusInfo::Opponent& opponent : mVersusInfo->Opponents()) {
    if (!opponent) continue;
    co_await cars[carIndex];
    ++carIndex;
    AddCards(*opponent);
  }

  RacePreparation::Begin(Progress().currentRace);  // loads the race while the drivers are introduced
  for (size_t i = 0; i < mOpponentItems.size(); ++i) {
    RevealOpponent(i);
    co_await waits.Wait(revealInterval);
  }
}

void VersusLoadingModule::EachFrame() {
  UIModule::EachFrame();
  PlacePortraitCards();
}
void VersusLoadingModule::PlacePortraitCards() {
  if (mOpponentItems.empty() || !IsPortrait()) return;
  constexpr float minY = 420;  // units; above the player's own card
  const float height = RectOf(*object).Height();
  for (size_t i = 0; i < mOpponentItems.size(); ++i) {
    engine::RectTransform& card = mOpponentItems[i]->rect;
    const float y = mVersusEnvironment->GetHeightBelow(CarOfOpponent(i)) * height - card.Height();
    card.SetAnchoredPosition({card.AnchoredPosition().x, std::max(y, minY)});
  }
}

Routine VersusLoadingModule::StartRace() {
  co_await IntroduceDrivers();
  waits.Reset();  // even if a touch has skipped the pauses so far, the next pause leaves time to read the names
  co_await waits.Wait(.5f);
  m_StateText->SetText(UICopy::Setup_Versus_RaceLoading()->copy());
  m_StateText->SetColor(UIColors::HUD_Yellow);
  co_await RealSeconds(1);
  mStartRace = nullptr;  // so that StopRaceStartup, which runs when the page closes, doesn't stop it any more
  m_BackButton->SetActive(false);
  mVersusEnvironment->FreezePicture();
  RaceLoadOptions options = RaceLoadOptions::Default();
  options.ShowLoadingScreen = false;
  Progress().currentRace->StartRace(options, To(this, [this](bool started) {
    if (!started) Leave();
  }));
}
