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
static auto UnlockedEvent(const NewsDataItem& news) {  // null if the news is about an event that the game doesn't know
  const auto community = Data_Events::Community().Item(news.newsData);
  return community ? Data_Series::Series().Item(community->rewardHeroEvent) : nullptr;
}
static Row<DCar> CarToWin(const NewsDataItem& news) {
  const auto event = UnlockedEvent(news);
  return event ? event->EventCar() : nullptr;
}

// Returns true for news about an event whose car the player has already.
static bool IsUseless(const NewsDataItem& news) {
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
  while (next && IsUseless(*next)) {
    next->MarkAsRead();  // otherwise it would return with each update of the news
    next = allNews.PopCriticalNews();
  }
  if (next)
    ShowPopup(next, To(screen.Get(), [screen](Ref<UIPopupBase>) {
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
  if (IsAboutCommunityEvent(*news)) {
    category->object->SetActive(false);
    body->SetText(BuildBodyForCommunityEvent());
  }
}

std::string CriticalNewsPopup::BuildBodyForCommunityEvent() {
  const auto event = UnlockedEvent(*newsDataItem);
  if (!event) return "";
  const auto community = Data_Events::Community().Item(newsDataItem->newsData);
  const std::string goal = StringHelpers::FormatValueCommas(community->targetCount);
  const std::string unit = community->InGameDisplaySplit();
  auto& texts = Data_UI::MessagePopup();
  if (newsDataItem->category == NewsDataItem::NewsType::CommunityEventOpen) {
    const std::string kindOfRace = community->GetCopySplit(3);
    return DCopy::GetVars(texts.Community_Open()->DescriptionSplit(), kindOfRace, goal, unit);
  }

  const Row<DCar> car = CarToWin(*newsDataItem);
  if (!car) return "";
  const bool isRestricted = Storage::User().PowerLevelTier() < event->userLevelRequired;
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
