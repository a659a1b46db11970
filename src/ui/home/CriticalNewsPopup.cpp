#include "ui/home/CriticalNewsPopup.h"
#include "core/extensions/ImageExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/boot/Main.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/events/Community.h"
#include "game/data/sheets/series/Series.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/SpecialEvents.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserNewsData.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenBase.h"
#include "toolkit/widgets/RichTextLinkSelector.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI::Popups {

REGISTER(CriticalNewsPopup);

void CriticalNewsPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(image);
  FIELD(category);
  FIELD(title);
  FIELD(body);
  FIELD(buttonLabel);
  CALL(OnActionClick);
  CALL(OnCloseActionClick);
}

Ref<CriticalNewsPopup> CriticalNewsPopup::ShowPopup(const NewsItem& news, const ClosedCallback& callback) {
  Ref<CriticalNewsPopup> popup = UIPopupManager::CreatePopup<CriticalNewsPopup>(UIPopupType::CriticalNewsPopup);
  if (popup) popup->Initialise(news, callback);
  return popup;
}

void CriticalNewsPopup::ShowPending(Ref<UIScreenBase> screen) {
  // Further news follows once that popup is closed.
  if (UIPopupManager::Instance()->IsPopupOpen(UIPopupType::CriticalNewsPopup)) return;
  if (const NewsItem news = Storage::User().NewsData().PopCriticalNews())
    ShowPopup(news, To(screen.Get(), [screen](Ref<UIPopupBase>) {
      if (screen) ShowPending(screen);
    }));
}

void CriticalNewsPopup::Initialise(const NewsItem& news, const ClosedCallback& callback) {
  OnInitialise(callback);
  newsDataItem = news;
  news->GetMainImageTexture(To(image.Get(), [image = image](Ref<Texture> picture) {
    if (!image || !picture) return;
    image->object->Parent()->SetActive(true);
    image->SetTexture(picture);
    Norv::Extensions::ExtensionsImage::EnvelopeParent(image);
  }));
  category->SetText(news->GetNewsTypeString());
  category->SetColor(news->GetNewsTypeColor());
  title->SetText(news->title);
  body->SetText(news->body.empty() ? "" : news->body.front());
  buttonLabel->SetText(news->buttonCaption.empty() ? UICopy::General_Got_it()->copy() : news->buttonCaption);
  using Type = NewsDataItem::NewsType;
  if (!news->newsData.empty() && (news->category == Type::CommunityEventOpen || news->category == Type::CommunityEventClose))
    ShowCommunityEvent();
}

// ---- community events

void CriticalNewsPopup::ShowCommunityEvent() {
  category->object->SetActive(false);
  body->SetText(BuildBodyForCommunityEvent());
}

std::string CriticalNewsPopup::BuildBodyForCommunityEvent() {
  auto& texts = Data_UI::MessagePopup();
  const auto community = Data_Events::Community().Item(newsDataItem->newsData);
  const auto reward = community ? Data_Series::Series().Item(community->rewardHeroEvent) : nullptr;
  if (!reward) return "";
  const Row<DCar> car = Data_Cars::car().Item(reward->eventCar).Get();
  if (car && Storage::User().GarageData().IsCarInGarage(car, LoanedCars::Include)) {  // the player already owns the reward
    object->SetActive(false);
    ClosePopup();
    return "";
  }
  const std::string goal = StringHelpers::FormatValueCommas(community->targetCount), unit = community->InGameDisplaySplit();
  if (newsDataItem->category == NewsDataItem::NewsType::CommunityEventOpen)
    // The kind of race to play, the goal, and its unit.
    return DCopy::GetVars(texts.Community_Open()->DescriptionSplit(), community->GetCopySplit(3), goal, unit);
  if (!car) return "";
  const bool isRestricted = Storage::User().PowerLevelTier() < reward->userLevelRequired;
  if (isRestricted)
    RichTextLinkSelector::SetupLinkSelector(body->object)
        ->SetLinkPressedAction(To(this, [] { Main::OpenHelpShift(/*article=*/"115"); }), 0);
  const Row<DCopy> text = isRestricted ? texts.Community_Close_WithRestriction() : texts.Community_Close_NoRestriction();
  return DCopy::GetVars(text->DescriptionSplit(), goal, unit, UICopy::SpecialEvents_The()->Vars(car->Name()));
}

// ---- closing

void CriticalNewsPopup::OnPopupClosed() {
  const NewsItem news = newsDataItem;
  const bool runsAction = hasClickedAction;
  if (hasSeen) {
    news->MarkAsRead();
    Storage::User().NewsData().RemoveCriticalNews(news->id);
  }
  UIPopupBase::OnPopupClosed();
  if (runsAction) RunButtonAction(*news);
}

}  // namespace UI::Popups
