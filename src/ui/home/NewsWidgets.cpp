#include "ui/home/NewsWidgets.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Texture.h"
#include "game/boot/Main.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/UserData.h"
#include "game/profile/UserNewsData.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/NewsPopup.h"
#include "ui/home/RaceListModule.h"

using namespace engine;

namespace UI::Popups {

REGISTER(NewsListItem);
REGISTER(NewsFeatureItem);
REGISTER(NewsBodyItem);

// The analytics list news under the tab of races, which contains their button.
void TrackNews(const char* action, const std::vector<std::string>& label) {
  Data_Common::Tracking().Event_Race()->LogEvent({.category = {"News"}, .action = {action}, .label = label});
}

void ShowUnreadNews(Ref<TextLabel> count) {
  const int unread = Storage::User().NewsData().UnreadNewsCount();
  count->SetText(std::to_string(unread));
  count->object->Parent()->SetActive(unread > 0);  // the badge
}

void ShowNewsPicture(Ref<CloudImage> image, const std::string& url) {
  image->object->SetActive(!url.empty());
  if (url.empty()) return;
  LayOutAll(image->rect.ParentRect());  // determines the width, on which the height depends
  // Reserves space in the usual shape, 16:9, so that the text below doesn't jump when the picture arrives.
  image->SetHeightToWidth(9 / 16.f);
  image->Download(url, To(image.Get(), [image] {
    if (!image) return;
    const Ref<Texture> picture = image->Picture();
    if (picture) image->SetHeightToWidth(float(picture->Height()) / float(std::max(picture->Width(), 1)));
    else image->object->SetActive(false);
  }));
}

void OpenWebPageOf(NewsDataItem& news) {
  TrackNews("Outbound Link", {"Article", news.url});
  if (!news.IsViewed()) news.MarkAsRead();  // the game doesn't see when the page is read
  Main::OpenExternalURL(news.url);
}

void RunButtonAction(const NewsDataItem& news) {
  using Action = NewsDataItem::ButtonActionType;
  const bool isWebPage = news.buttonAction == Action::ExternalLink || news.buttonAction == Action::ExternalVideo;
  if (isWebPage) return Main::OpenExternalURL(news.buttonUrl);
  if (news.buttonAction == Action::DeepLink_Help) return Main::OpenHelpShift();

  // The other actions lead to places on the home screen.
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (!home) return;
  switch (news.buttonAction) {
    case Action::DeepLink_Store: return home->SelectTab(MainNavModules::Store);
    case Action::DeepLink_Garage: return home->SelectTab(MainNavModules::Garage);
    case Action::DeepLink_Home: return home->SelectTab(MainNavModules::Race);
    case Action::DeepLink_Events: return home->SelectTab(MainNavModules::Events);
    case Action::DeepLink_Crew: return home->SelectTab(MainNavModules::Crews);
    case Action::DeepLink_Settings: return home->RaceModule()->RaceListModule()->OnSettingsButtonPressed();
    default: break;
  }
}

// ---- list items

void NewsListItem::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(thumbnail);
  FIELD(highlightBar);
  FIELD(title);
  FIELD(date);
  FIELD(category);
  FIELD(linkOutIcon);
  FIELD(arrowIcon);
  FIELD(unread);
  CALL(OnNewsItemClicked);
}

void NewsListItem::Initialise(const NewsItem& to) {
  item = to;
  title->SetText(item->title);
  date->SetText(item->GetDateString());
  category->SetText(item->GetNewsTypeString());
  category->SetColor(item->GetNewsTypeColor());
  highlightBar->SetColor(item->GetNewsTypeColor());
  linkOutIcon->SetActive(item->IsLink());
  arrowIcon->SetActive(!item->IsLink());
  ShowWhetherRead();
  ShowNewsPicture(thumbnail, item->thumbnailUrl);
}
void NewsListItem::ShowWhetherRead() {
  if (item) unread->SetActive(!item->IsViewed());
}

void NewsListItem::OnNewsItemClicked() {
  if (item->IsLink()) {
    OpenWebPageOf(*item);
    return ShowWhetherRead();
  }
  object->Get<NewsPopup>(Scope::Ancestors)->ShowNewsStory(item);
}

// ---- the featured article

void NewsFeatureItem::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(title);
  FIELD(subtitle);
  FIELD(subtitleBackground);
  FIELD(picture);
}

void NewsFeatureItem::Initialise(const NewsItem& item) {
  title->SetText(item->title);
  subtitle->SetText(item->featureSubtitle);
  subtitleBackground->SetActive(!item->featureSubtitle.empty());
  ShowNewsPicture(picture, item->mainImageUrl);
}

// ---- texts of an article

void NewsBodyItem::Press(int, const std::string& url) { Main::OpenExternalURL(url); }

}  // namespace UI::Popups
