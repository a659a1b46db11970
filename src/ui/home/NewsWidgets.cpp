/*
 * Provides what the parts of the news share, such as tracking, picture loading and the action of
 * an article's button, and the widgets for entries, featured card and body texts. An entry keeps
 * its article and passes a click up to the popup, while the card only displays, and the popup
 * handles its click. Pictures arrive later, so ShowNewsPicture reserves a shape first and corrects
 * it in the callback. The widgets keep no read state of their own but ask the article or the
 * user's news data.
 */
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

// The events belong to the race tab, since it contains the button that opens the news.
void TrackNews(const char* action, const std::vector<std::string>& labelParts) {
  Data_Common::Tracking().Event_Race()->LogEvent({.category = {"News"}, .action = {action}, .label = labelParts});
}

void ShowUnreadCount(Ref<TextLabel> label) {
  // The count is read only at this moment, so the label has to be refreshed after articles are
  // read.
  const int count = Storage::User().NewsData().UnreadNewsCount();
  label->SetText(std::to_string(count));
  label->object->Parent()->SetActive(count > 0);  // the badge
}

void ShowNewsPicture(Ref<CloudImage> image, const std::string& url) {
  // Also shows the image again if an earlier call hid it, as the story panel reuses its header for
  // each article.
  image->object->SetActive(!url.empty());
  if (url.empty()) return;

  // Reserves space in the usual shape, so that the text below doesn't jump when the picture arrives.
  constexpr float usualHeightToWidth = 9 / 16.f;
  // Without a current width the reserved height would be wrong. A width of 320 gives a height of
  // 180.
  LayOutAll(image->rect.ParentRect());  // determines the width, on which the height depends
  image->SetHeightToWidth(usualHeightToWidth);

  image->Download(url, To(image.Get(), [image] {
    const Ref<Texture> picture = image->Picture();
    // A picture of 800 x 600 gives 0.75. The casts matter, since the division of whole numbers
    // would give 0.
    if (picture) image->SetHeightToWidth(float(picture->Height()) / float(picture->Width()));
    else image->object->SetActive(false);
  }));
}

void RunButtonAction(const NewsDataItem& news) {
  using Action = NewsDataItem::ButtonActionType;
  // Web pages and help are dealt with first because they work from any screen.
  const bool isWebPage = news.buttonAction == Action::ExternalLink || news.buttonAction == Action::ExternalVideo;
  if (isWebPage) return Main::OpenExternalURL(news.buttonUrl);
  if (news.buttonAction == Action::DeepLink_Help) return Main::OpenHelpShift();

  // The other actions lead to places on the home screen.
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  // If another screen is current, the remaining actions do nothing.
  if (!home) return;
  switch (news.buttonAction) {
    case Action::DeepLink_Store: return home->SelectTab(MainNavModules::Store);
    case Action::DeepLink_Garage: return home->SelectTab(MainNavModules::Garage);
    case Action::DeepLink_Home: return home->SelectTab(MainNavModules::Race);
    case Action::DeepLink_Events: return home->SelectTab(MainNavModules::Events);
    case Action::DeepLink_Crew: return home->SelectTab(MainNavModules::Crews);
    // Settings have no tab of their own; this acts like a press of the settings button in the race
    // list.
    case Action::DeepLink_Settings: return home->RaceModule()->RaceListModule()->OnSettingsButtonPressed();
    default: return;
  }
}

// ---- an article in the list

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

void NewsListItem::Initialise(const Shared<NewsDataItem>& to) {
  item = to;
  title->SetText(item->title);
  date->SetText(item->GetDateString());
  category->SetText(item->GetNewsTypeString());
  category->SetColor(item->GetNewsTypeColor());
  highlightBar->SetColor(item->GetNewsTypeColor());
  // Exactly one of the two icons is visible, to tell the player whether a click leaves the game.
  linkOutIcon->SetActive(item->IsLink());
  arrowIcon->SetActive(!item->IsLink());
  ShowWhetherRead();
  ShowNewsPicture(thumbnail, item->thumbnailUrl);
}

void NewsListItem::ShowWhetherRead() {
  // AtEnable can come before Initialise, when there is no article yet.
  if (item) unread->SetActive(!item->IsViewed());
}

void NewsListItem::OnNewsItemClicked() {
  // OpenNews marks an unread article as read on both of its paths, so the mark can be updated
  // right after it.
  object->Get<NewsPopup>(Scope::Ancestors)->OpenNews(item);
  ShowWhetherRead();  // the list stays visible if the article is a web page
}

// ---- the featured article

void NewsFeatureItem::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(title);
  FIELD(subtitle);
  FIELD(subtitleBackground);
  FIELD(picture);
}

void NewsFeatureItem::Initialise(const Shared<NewsDataItem>& item) {
  title->SetText(item->title);
  subtitle->SetText(item->featureSubtitle);
  // The subtitle is optional, and an empty one would leave a bare background on the card.
  subtitleBackground->SetActive(!item->featureSubtitle.empty());
  ShowNewsPicture(picture, item->mainImageUrl);
}

// ---- texts of an article

void NewsBodyItem::Press(int, const std::string& url) { Main::OpenExternalURL(url); }

}  // namespace UI::Popups
