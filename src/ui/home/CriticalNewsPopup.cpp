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

// ---- community events: all players reach a goal together, which unlocks an event in which a car can be won

static bool IsAboutCommunityEvent(const NewsDataItem& news) {
  using Type = NewsDataItem::NewsType;
  return !news.newsData.empty() && (news.category == Type::CommunityEventOpen || news.category == Type::CommunityEventClose);
}

// Returns the series in which the car can be won; null if the game doesn't know the community event.
static auto UnlockedSeries(const NewsDataItem& news) {
  const auto community = Data_Events::Community().Item(news.newsData);
  return community ? Data_Series::Series().Item(community->rewardHeroEvent) : nullptr;
}

static Row<DCar> CarToWin(const NewsDataItem& news) {
  const auto series = UnlockedSeries(news);
  return series ? series->EventCar() : nullptr;
}

static bool OwnsCarToWin(const NewsDataItem& news) {
  const Row<DCar> car = IsAboutCommunityEvent(news) ? CarToWin(news) : nullptr;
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

Ref<CriticalNewsPopup> CriticalNewsPopup::ShowPopup(const NewsItem& news, const ClosedCallback& callback) {
  Ref<CriticalNewsPopup> popup = UIPopupManager::CreatePopup<CriticalNewsPopup>(UIPopupType::CriticalNewsPopup);
  if (popup) popup->Initialise(news, callback);
  return popup;
}

void CriticalNewsPopup::ShowPending(Ref<UIScreenBase> screen) {
  // Further news follows once that popup is closed.
  if (UIPopupManager::Instance()->IsPopupOpen(UIPopupType::CriticalNewsPopup)) return;
  UserNewsData& allNews = Storage::User().NewsData();
  NewsItem next = allNews.PopCriticalNews();
  while (next && OwnsCarToWin(*next)) {
    next->MarkAsRead();  // otherwise this item would return with each update of the news
    next = allNews.PopCriticalNews();
  }
  if (next)
    ShowPopup(next, To(screen.Get(), [screen](Ref<UIPopupBase>) {
      if (screen) ShowPending(screen);  // the popup may close after its screen was destroyed
    }));
}

void CriticalNewsPopup::Initialise(const NewsItem& news, const ClosedCallback& callback) {
  OnInitialise(callback);
  newsDataItem = news;
  news->GetMainImageTexture(To(image.Get(), [image = image](Ref<Texture> picture) {
    if (!image || !picture) return;
    image->object->Parent()->SetActive(true);  // the frame, which is hidden until there is a picture
    image->SetTexture(picture);
    Norv::Extensions::ExtensionsImage::EnvelopeParent(image);
  }));
  category->SetText(news->GetNewsTypeString());
  category->SetColor(news->GetNewsTypeColor());
  title->SetText(news->title);
  body->SetText(news->body.empty() ? "" : news->body.front());
  buttonLabel->SetText(news->buttonCaption.empty() ? UICopy::General_Got_it()->copy() : news->buttonCaption);
  const std::string communityText = IsAboutCommunityEvent(*news) ? BuildBodyForCommunityEvent() : "";
  if (communityText.empty()) return;
  category->object->SetActive(false);
  body->SetText(communityText);
}

std::string CriticalNewsPopup::BuildBodyForCommunityEvent() {
  const auto series = UnlockedSeries(*newsDataItem);
  if (!series) return "";
  const auto community = Data_Events::Community().Item(newsDataItem->newsData);
  const std::string goal = StringHelpers::FormatValueCommas(community->targetCount);
  const std::string unit = community->InGameDisplaySplit();
  auto& texts = Data_UI::MessagePopup();
  if (newsDataItem->category == NewsDataItem::NewsType::CommunityEventOpen) {
    const std::string kindOfRace = community->GetCopySplit(3);  // the fourth part of the event's text, such as "RAMPAGE"
    return DCopy::GetVars(texts.Community_Open()->DescriptionSplit(), kindOfRace, goal, unit);
  }

  const Row<DCar> car = CarToWin(*newsDataItem);
  if (!car) return "";
  const bool isRestricted = Storage::User().PowerLevelTier() < series->userLevelRequired;
  if (isRestricted) {
    constexpr const char* articleAboutLevels = "115";
    RichTextLinkSelector::SetupLinkSelector(body->object)
        ->SetLinkPressedAction(To(this, [] { Main::OpenHelpShift(articleAboutLevels); }), /*index=*/0);
  }
  const Row<DCopy> text = isRestricted ? texts.Community_Close_WithRestriction() : texts.Community_Close_NoRestriction();
  return DCopy::GetVars(text->DescriptionSplit(), goal, unit, UICopy::SpecialEvents_The()->Vars(car->Name()));
}

// ---- closing

void CriticalNewsPopup::OnPopupClosed() {
  const NewsItem news = newsDataItem;  // copies, since closing destroys the popup
  const bool runsAction = hasClickedAction;
  if (hasSeen) {
    news->MarkAsRead();
    Storage::User().NewsData().RemoveCriticalNews(news->id);
  }
  UIPopupBase::OnPopupClosed();
  if (runsAction) RunButtonAction(*news);
}

}  // namespace UI::Popups
