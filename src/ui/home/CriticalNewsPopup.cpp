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

// ---- community events: all players reach a goal together, which unlocks a series of races in which a car can be won

using CommunityEvent = Data_EventsTypes::Community;

// Returns the event that the news announces or ends; null for other news, or if this version of the game doesn't know the event.
static Row<CommunityEvent> CommunityEventOf(const NewsDataItem& news) {
  using Type = NewsDataItem::NewsType;
  const bool isAboutEvent = news.category == Type::CommunityEventOpen || news.category == Type::CommunityEventClose;
  return isAboutEvent ? Data_Events::Community().Item(news.newsData) : nullptr;
}

// Returns null if this version of the game doesn't know the series.
static Row<DSpecialEvent> UnlockedSeries(const CommunityEvent& event) { return Data_Series::Series().Item(event.rewardHeroEvent); }

static bool OwnsCarToWin(const NewsDataItem& news) {
  const Row<CommunityEvent> event = CommunityEventOf(news);
  const Row<DSpecialEvent> series = event ? UnlockedSeries(*event) : nullptr;
  const Row<DCar> car = series ? series->EventCar() : nullptr;
  return car && Storage::User().GarageData().IsCarInGarage(car, LoanedCars::Include);
}

// ---- opening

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

Ref<CriticalNewsPopup> CriticalNewsPopup::ShowPopup(const Shared<NewsDataItem>& news, const ClosedCallback& callback) {
  Ref<CriticalNewsPopup> popup = UIPopupManager::CreatePopup<CriticalNewsPopup>(UIPopupType::CriticalNewsPopup);
  if (popup) popup->Initialise(news, callback);
  return popup;
}

void CriticalNewsPopup::ShowPending(Ref<UIScreenBase> screen) {
  const bool isNewsOpen = UIPopupManager::Instance()->IsPopupOpen(UIPopupType::CriticalNewsPopup);
  if (isNewsOpen) return;  // the next news follows when the player closes it

  UserNewsData& allNews = Storage::User().NewsData();
  Shared<NewsDataItem> next = allNews.PopCriticalNews();
  while (next && OwnsCarToWin(*next)) {
    next->MarkAsRead();  // otherwise this item would return with each update of the news
    next = allNews.PopCriticalNews();
  }
  if (!next) return;
  ShowPopup(next, To(screen.Get(), [screen](Ref<UIPopupBase>) {
    if (screen) ShowPending(screen);  // the popup may close after its screen was destroyed
  }));
}

void CriticalNewsPopup::Initialise(const Shared<NewsDataItem>& news, const ClosedCallback& callback) {
  OnInitialise(callback);
  newsDataItem = news;
  ShowPicture();
  title->SetText(news->title);
  buttonLabel->SetText(news->buttonCaption.empty() ? UICopy::General_Got_it()->copy() : news->buttonCaption);

  const std::string communityText = BuildBodyForCommunityEvent();
  if (communityText.empty()) {
    category->SetText(news->GetNewsTypeString());
    category->SetColor(news->GetNewsTypeColor());
    body->SetText(news->body.empty() ? "" : news->body.front());
  } else {
    category->object->SetActive(false);
    body->SetText(communityText);
    LinkToArticleAboutLevels();
  }
}

void CriticalNewsPopup::ShowPicture() {
  newsDataItem->GetMainImageTexture(To(image.Get(), [image = image](Ref<Texture> picture) {
    if (!image || !picture) return;
    image->object->Parent()->SetActive(true);  // the frame, which is hidden until there is a picture
    image->SetTexture(picture);
    Norv::Extensions::ExtensionsImage::EnvelopeParent(image);
  }));
}

std::string CriticalNewsPopup::BuildBodyForCommunityEvent() const {
  const Row<CommunityEvent> event = CommunityEventOf(*newsDataItem);
  const Row<DSpecialEvent> series = event ? UnlockedSeries(*event) : nullptr;
  if (!series) return "";
  const std::string goal = StringHelpers::FormatValueCommas(event->targetCount);
  const std::string unit = event->InGameDisplaySplit();
  auto& texts = Data_UI::MessagePopup();
  if (newsDataItem->category == NewsDataItem::NewsType::CommunityEventOpen) {
    const std::string kindOfRace = event->GetCopySplit(3);  // the fourth part of the event's text, such as "RAMPAGE"
    return DCopy::GetVars(texts.Community_Open()->DescriptionSplit(), kindOfRace, goal, unit);
  }

  const Row<DCar> car = series->EventCar();
  if (!car) return "";
  const bool isRestricted = Storage::User().PowerLevelTier() < series->userLevelRequired;
  const Row<DCopy> text = isRestricted ? texts.Community_Close_WithRestriction() : texts.Community_Close_NoRestriction();
  return DCopy::GetVars(text->DescriptionSplit(), goal, unit, UICopy::SpecialEvents_The()->Vars(car->Name()));
}

// Makes the link in the text open an article. Only the text for players whose level is too low for the series has a link.
void CriticalNewsPopup::LinkToArticleAboutLevels() {
  constexpr const char* article = "115";
  const auto openArticle = To(this, [] { Main::OpenHelpShift(article); });
  RichTextLinkSelector::SetupLinkSelector(body->object)->SetLinkPressedAction(openArticle, /*linkIndex=*/0);
}

// ---- closing

void CriticalNewsPopup::OnPopupClosed() {
  const Shared<NewsDataItem> news = newsDataItem;  // copies, since closing destroys the popup
  const bool runsAction = hasClickedAction;
  if (hasSeen) {
    news->MarkAsRead();
    Storage::User().NewsData().RemoveCriticalNews(news->id);
  }
  UIPopupBase::OnPopupClosed();
  if (runsAction) RunButtonAction(*news);
}

}  // namespace UI::Popups
