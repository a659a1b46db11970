#include "ui/versus/VersusLoadingModule.h"
#include "data/sheets/ui/Copy.h"
#include "data/sheets/ui/MessagePopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "meta/events/OpponentData.h"
#include "meta/versus/VersusInfo.h"
#include "profile/UserData.h"
#include "profile/UserProgressData.h"
#include "profile/server/ErrorCode.h"
#include "race/session/RaceLoader.h"
#include "ui/framework/MessagePopup.h"
#include "ui/framework/UIColors.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/home/Header.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/RaceListModule.h"

using namespace engine;
using UI::Header, UI::Popups::MessagePopup;

REGISTER(VersusLoadingModule);

void VersusLoadingModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(m_StateText); FIELD(m_OpponentItems);
}

void VersusLoadingModule::OnOpen() {
  UIModule::OnOpen();
  Header::SetInfoPanelVisible(false, false);
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) home->SetBottomNavbarVisible(false);
  const Row<DGameMode> mode = Storage::User().ProgressData().currentGameMode;
  mVersusInfo = Storage::User().ProgressData().GetVersusInfo(mode);
  mFindOpponentsRetryDelay = 0, mFindingOpponents = false;
  if (mVersusInfo) return StartFindingOpponents();
  LogError("VersusLoadingModule::OnOpen: the current game mode has no versus races");
  Tween::Delay(0, To<&VersusLoadingModule::Leave>(this));
}

void VersusLoadingModule::OnClose() {
  UIModule::OnClose();
  if (mStartRace) mStartRace->Stop();
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>())
    home->SetBottomNavbarVisible(true), Header::SetInfoPanelVisible(true, false);
}

void VersusLoadingModule::Leave() {
  if (IsGone()) return;
  SetVisible(false, false);
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) home->RaceModule()->RaceListModule()->SetVisible(true, false);
}

// ---- the search

void VersusLoadingModule::StartFindingOpponents() { if (!IsGone() && object->IsActive()) StartRoutine(FindOpponents(mFindOpponentsRetryDelay)); }

Routine VersusLoadingModule::FindOpponents(float delay) {
  while (mFindingOpponents || UIPopupManager::IsAnyPopupOpen()) co_await NextFrame();
  mFindingOpponents = true;
  if (mStartRace) mStartRace->Stop();
  for (auto& item : m_OpponentItems) item->object->SetActive(false);
  m_StateText->SetText(Data_UI::Copy().Setup_Versus_Searching()->copy());
  m_StateText->SetColor(UIColors::Font_White);
  if (delay > 0) co_await RealSeconds(delay);
  mFindOpponentsRetryDelay = std::min(mFindOpponentsRetryDelay + 3, MaxFindOpponentsRetryDelay);
  mVersusInfo->LoadVersusOpponents(To<&VersusLoadingModule::OnFindOpponentsResponse>(this));
}

void VersusLoadingModule::OnFindOpponentsResponse(Row<DServerCall> item, int error) {
  mFindingOpponents = false;
  if (IsGone() || !object->IsActive()) return;
  if (error == ErrorCode::CALL_ERROR_ID_TIMEOUT) return AskToRetry();
  if (error == ErrorCode::CALL_ERROR_ID_NORESPONSE) return StartFindingOpponents();
  if (error != -1) return UIPopupManager::ShowUnhandledError(item.Get(), error, nullptr, To<&VersusLoadingModule::StartFindingOpponents>(this));
  if (!mVersusInfo->HasOpponents()) return AskToRetry();
  Row<DVersus>(static_cast<DVersus*>(mVersusInfo->GameMode().Get()))->opponents = mVersusInfo->Opponents();
  mStartRace = StartRoutine(StartRace());
}

void VersusLoadingModule::AskToRetry() {
  MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Versus_CannotLoadOpponent(), To<&VersusLoadingModule::OnOpponentSearchRetry>(this));
}
void VersusLoadingModule::OnOpponentSearchRetry(Ref<UIPopupBase> popup) {
  const Ref<MessagePopup> message = popup.As<MessagePopup>();
  message && message->Response() == MessagePopup::MessageResponse::Confirm ? StartFindingOpponents() : Leave();
}

// ---- the race

Routine VersusLoadingModule::StartRace() {
  size_t place = 0;
  for (const VersusInfo::Opponent& opponent : mVersusInfo->Opponents()) {
    if (!opponent || place == m_OpponentItems.size()) continue;
    engine::RectTransform& item = *m_OpponentItems[place++];
    item.object->Nearest("Name")->Get<TextLabel>()->SetText(opponent->UserName());
    item.object->Nearest("Car")->Get<TextLabel>()->SetText(opponent->Car() ? opponent->Car()->GetModelAndManufacturer(false) : "");
    item.object->SetActive(true);
    const float x = item.AnchoredPosition().x;
    Tween::AnchorMoveX(&item, x - item.Width(), .2f)->From()->SetEase(Ease::OutExpo)->SetUnscaled();
    co_await RealSeconds(.6f);
  }
  m_StateText->SetText(Data_UI::Copy().Setup_Versus_RaceLoading()->copy());
  m_StateText->SetColor(UIColors::HUD_Yellow);
  co_await RealSeconds(1);
  mStartRace = nullptr;                                // from here on nothing stops it
  RaceLoadOptions options = RaceLoadOptions::Default();
  options.ShowLoadingScreen = false;
  Storage::User().ProgressData().currentRace->StartRace(options, {this, [this](bool started) { if (!started) Leave(); }});
}
