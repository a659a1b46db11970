#include "ui/home/NewsPopup.h"
#include "boot/Main.h"
#include "boot/WebHelpers.h"
#include "data/sheets/common/ExternalLinks.h"
#include "data/sheets/common/Tracking.h"
#include "data/sheets/ui/Copy.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Texture.h"
#include "profile/UserData.h"
#include "profile/UserNewsData.h"
#include "services/AnalyticsUtilities.h"
#include "ui/framework/Spinner.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/RaceListModule.h"

using namespace engine;

namespace UI::Popups {

REGISTER(NewsPopup);
REGISTER(NewsStoryPanel);
REGISTER(CriticalNewsPopup);

static void Track(const char* action, const std::vector<std::string>& label) {
  Analytics::Utilities::SetOrientation();
  Data_Common::Tracking().Event_Race()->LogEvent({"News"}, {action}, label);
}

void ShowNewsPicture(Ref<RawImage> image, const std::string& url) {
  image->object->SetActive(false);
  if (!url.empty()) WebHelpers::LoadImageFromUrl(url, {image.Get(), [image](Ref<Texture> picture) {
    if (!image || !picture) return;
    image->SetTexture(picture);
    const float height = image->rect.Width() * float(picture->Height()) / float(std::max(picture->Width(), 1));
    if (Ref<LayoutElement> element = image->object->Get<LayoutElement>()) element->SetSize({-1, height});
    image->object->SetActive(true);
  }});
}

// To a page on the net, or a place in the game.
static void RunAction(const NewsDataItem& item) {
  using Action = NewsDataItem::ButtonActionType;
  if (item.buttonAction == Action::ExternalLink || item.buttonAction == Action::ExternalVideo) return Main::OpenExternalURL(item.buttonUrl);
  if (item.buttonAction == Action::DeepLink_Help) return Main::OpenHelpShift("");
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  if (!home) return;
  switch (item.buttonAction) {
    case Action::DeepLink_Store: return home->SelectTab(MainNavModules::Store);
    case Action::DeepLink_Garage: return home->SelectTab(MainNavModules::Garage);
    case Action::DeepLink_Home: return home->SelectTab(MainNavModules::Race);
    case Action::DeepLink_Events: return home->SelectTab(MainNavModules::Events);
    case Action::DeepLink_Crew: return home->SelectTab(MainNavModules::Crews);
    case Action::DeepLink_Settings: return home->RaceModule()->RaceListModule()->OnSettingsButtonPressed();
    default: break;
  }
}

static bool HasAction(const NewsDataItem& item) {
  using Action = NewsDataItem::ButtonActionType;
  const bool needsUrl = item.buttonAction == Action::ExternalLink || item.buttonAction == Action::ExternalVideo;
  return item.buttonAction != Action::None && !(needsUrl && item.buttonUrl.empty());
}

// ---- one article

void NewsStoryPanel::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(title); FIELD(category); FIELD(date); FIELD(bodyText); FIELD(header); FIELD(bodyImage); FIELD(linkButton); FIELD(nextAndPrevious);
  CALL(OnDeepLinkButtonPressed);
}

void NewsStoryPanel::FillNewsPanel(const NewsItem& item, bool hasOthers) {
  Track("View", {"Article", item->title});
  currentItem = item;
  title->SetTags(false), title->SetText(item->title);
  category->SetText(item->GetNewsTypeString()), category->SetColor(item->GetNewsTypeColor());
  date->SetText(item->GetDateString());
  ShowNewsPicture(header, item->mainImageUrl);

  for (auto& section : bodySections) if (section) section->Destroy();
  bodySections.clear();
  bodyText->object->SetActive(false), bodyImage->object->SetActive(false);
  for (int i = 0; i < int(item->body.size()); ++i) {
    const bool isPicture = item->IsInlineImage(i);
    const Ref<SceneObject> original = isPicture ? bodyImage->object : bodyText->object, section = original->Copy(original->Parent());
    section->SetSiblingIndex(linkButton->object->SiblingIndex());
    bodySections.push_back(section);
    if (isPicture) ShowNewsPicture(section->Get<RawImage>(), item->body[size_t(i)]);
    else section->SetActive(true), section->Get<TextLabel>()->SetText(item->body[size_t(i)]);
  }
  linkButton->object->SetActive(HasAction(*item));
  linkButton->object->Nearest("Caption")->Get<TextLabel>()->SetText(item->buttonCaption);
  nextAndPrevious->SetActive(hasOthers);
  if (Ref<ScrollView> list = object->Get<ScrollView>(Reach::Below, true)) list->SetNormalizedPosition({0, 1});
  if (!item->IsViewed()) item->MarkAsRead();
}

void NewsStoryPanel::OnDeepLinkButtonPressed() {
  const NewsItem item = currentItem;                   // the popup goes first
  UIPopupManager::CloseAllActivePopups();
  RunAction(*item);
}

// ---- the list

void NewsPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(listItem); FIELD(loadMore); FIELD(list); FIELD(storyPanel);
  CALL(LoadMoreClicked); CALL(ShowNext); CALL(ShowPrevious); CALL(HandleBackButton);
}

void NewsPopup::RefreshAndShow(const ClosedCallback& callback) {
  Spinner::Show(false, nullptr);
  UserNewsData& news = Storage::User().NewsData();
  news.RefreshNews({&news, [callback](Row<DServerCall> item, int error) {
    Spinner::Hide();
    if (error != -1) UIPopupManager::ShowUnhandledError(item.Get(), error, nullptr, {});
    else ShowNewsPopup(callback, Storage::User().NewsData().News());
  }});
}

Ref<NewsPopup> NewsPopup::ShowNewsPopup(const ClosedCallback& callback, const std::vector<NewsItem>& news) {
  Ref<NewsPopup> popup = UIPopupManager::CreatePopup<NewsPopup>(UIPopupType::News, true, false);
  if (popup) popup->Initialise(callback, news);
  return popup;
}

void NewsPopup::Initialise(const ClosedCallback& callback, const std::vector<NewsItem>& news) {
  OnInitialise(callback);
  newsItems = news;
  const auto featured = std::ranges::find_if(newsItems, [](const NewsItem& item) { return item->featured; });
  if (featured != newsItems.end()) std::rotate(newsItems.begin(), featured, featured + 1);
  listItem->SetActive(false), storyPanel->object->SetActive(false);
  PopulateList(Portion);
}

void NewsPopup::PopulateList(int amount) {
  for (; amount > 0 && shown < newsItems.size(); --amount, ++shown) {
    const NewsItem item = newsItems[shown];
    const Ref<SceneObject> entry = listItem->Copy(listItem->Parent());
    entry->SetSiblingIndex(loadMore->SiblingIndex());
    entry->Nearest("Title")->Get<TextLabel>()->SetText(item->title);
    entry->Nearest("Date")->Get<TextLabel>()->SetText(item->GetDateString());
    entry->Nearest("Category")->Get<TextLabel>()->SetText(item->GetNewsTypeString());
    entry->Nearest("Category")->Get<TextLabel>()->SetColor(item->GetNewsTypeColor());
    entry->Nearest("Bar")->Get<Image>()->SetColor(item->GetNewsTypeColor());
    entry->Nearest("Unread")->SetActive(!item->IsViewed());
    clicks.push_back(entry->Get<KovraButton>()->onClick.Event<>::Add([this, item, entry] { entry->Nearest("Unread")->SetActive(false), ShowNewsStory(item); }));
    entry->SetActive(true);
  }
  loadMore->SetActive(shown < newsItems.size());
}

void NewsPopup::ShowNewsStory(const NewsItem& item) {
  if (item->IsLink()) return Track("Outbound Link", {"Article", item->url}), Main::OpenExternalURL(item->url);
  list->SetActive(false);
  storyPanel->object->SetActive(true);
  storyPanel->FillNewsPanel(item, newsItems.size() > 1);
}

// To the next article that can be read here, round and round.
void NewsPopup::Turn(int by) {
  const int count = int(newsItems.size());
  int index = int(std::ranges::find(newsItems, storyPanel->CurrentItem()) - newsItems.begin());
  for (int tries = 0; tries < count; ++tries) {
    index = (index + by + count) % count;
    if (!newsItems[size_t(index)]->IsLink()) return storyPanel->FillNewsPanel(newsItems[size_t(index)], true);
  }
}

void NewsPopup::HandleBackButton() {
  if (!storyPanel->object->IsActive()) return ClosePopup();
  storyPanel->object->SetActive(false);
  list->SetActive(true);
}

// ---- what must be seen

void CriticalNewsPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(image); FIELD(category); FIELD(title); FIELD(body); FIELD(buttonLabel);
  CALL(OnActionClick); CALL(OnCloseActionClick);
}

Ref<CriticalNewsPopup> CriticalNewsPopup::ShowPopup(const NewsItem& news, const ClosedCallback& callback) {
  Ref<CriticalNewsPopup> popup = UIPopupManager::CreatePopup<CriticalNewsPopup>(UIPopupType::CriticalNewsPopup, true, false);
  if (popup) popup->Initialise(news, callback);
  return popup;
}

void CriticalNewsPopup::Initialise(const NewsItem& news, const ClosedCallback& callback) {
  OnInitialise(callback);
  newsDataItem = news;
  image->object->SetActive(false);
  news->GetMainImageTexture({image.Get(), [image = image](Ref<Texture> picture) {
    if (image && picture) image->SetTexture(picture), image->object->SetActive(true);
  }});
  category->SetText(news->GetNewsTypeString()), category->SetColor(news->GetNewsTypeColor());
  title->SetText(news->title);
  body->SetText(news->body.empty() ? "" : news->body.front());
  buttonLabel->SetText(news->buttonCaption.empty() ? Data_UI::Copy().General_Got_it()->copy() : news->buttonCaption);
}

void CriticalNewsPopup::OnPopupClosed() {
  const NewsItem news = newsDataItem;
  const bool acts = hasClickedAction;
  if (hasSeen) news->MarkAsRead();
  UIPopupBase::OnPopupClosed();
  if (acts) RunAction(*news);
}

}  // namespace UI::Popups
