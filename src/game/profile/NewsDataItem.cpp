#include "game/profile/NewsDataItem.h"
#include "core/UnbiasedTime.h"
#include "core/extensions/DateTimeHelpers.h"
#include "engine/core/Frame.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/ui/Copy/News.h"
#include "game/profile/ProfileRoutines.h"
#include "game/profile/UserData.h"
#include "game/profile/UserNewsData.h"
#include "toolkit/assets/WebHelpers.h"
#include "toolkit/framework/UIColors.h"

using engine::Value;

NewsDataItem::NewsDataItem(const Value& data)
    : id(data["id"].IsNumber() ? data["id"].AsInt() : -1),
      featured(data["featured"].AsLong()),
      isCritical(data["alert"].AsLong()),
      category(data["category"].IsNumber() ? NewsType(data["category"].AsInt()) : NewsType::None),
      dateStamp(DateTimeHelpers::UnixTimeToTicks(data["dateUTC"].AsLong())),
      title(data.Has("title") ? data["title"].ToText() : "Error"),
      featureSubtitle(data["cta"].AsText()),
      thumbnailUrl(data["thumbImage"].AsText()),
      mainImageUrl(data["image"].AsText()),
      url(data["referenceUrl"].AsText()),
      buttonAction(ButtonActionType(data["buttonAction"].AsInt())),
      buttonCaption(data["buttonCaption"].AsText()),
      buttonUrl(data["buttonUrl"].AsText()),
      newsData(data["newsData"].AsText()),
      viewed(data["viewed"].AsLong() > 0),
      isLink(!url.empty()) {  // must be set before a video's address replaces that of the article
  if (buttonAction == ButtonActionType::ExternalVideo) url = buttonUrl;
  ParseBody(data["body"].AsText());
}

// Fills `body` with the paragraphs of the text and, between them, the addresses of its images: <img src="ADDRESS">
void NewsDataItem::ParseBody(const std::string& text) {
  constexpr std::string_view imageStart = "<img src=\"", imageEnd = "\">", lineEnds = "\r\n";
  const auto add = [&](std::string_view section) {
    const size_t first = section.find_first_not_of(lineEnds);
    body.emplace_back(first == section.npos ? "" : section.substr(first, section.find_last_not_of(lineEnds) + 1 - first));
  };
  if (text.empty()) return;
  std::string_view rest = text;
  while (true) {
    const size_t imageAt = rest.find(imageStart);
    if (imageAt == rest.npos) return add(rest);
    const size_t addressAt = imageAt + imageStart.size();
    const size_t addressEnd = rest.find(imageEnd, addressAt);
    if (addressEnd == rest.npos) return add(rest);
    add(rest.substr(0, imageAt));
    add(rest.substr(addressAt, addressEnd - addressAt));
    rest.remove_prefix(addressEnd + imageEnd.size());
  }
}

std::string NewsDataItem::GetDateString() const {
  const int64_t hours = (UnbiasedTime::Now() - dateStamp) / (3600 * engine::Clock::TicksPerSecond);
  if (hours < 1) return UICopy::News_Date_JustNow()->copy();
  if (hours == 1) return UICopy::News_Date_HourAgo()->copy();
  return hours < 24 ? UICopy::News_Date_HoursAgo()->Vars(hours) : UICopy::News_Date_DaysAgo()->Vars(hours / 24);
}

std::string NewsDataItem::GetNewsTypeString() const {
  const auto row = [&]() -> Row<DCopy> {
    switch (category) {
      case NewsType::Announcements: return UICopy::News_Announcements();
      case NewsType::Misc: return UICopy::News_Misc();
      case NewsType::PatchNotes: return UICopy::News_PatchNotes();
      case NewsType::GameUpdates: return UICopy::News_GameUpdates();
      case NewsType::DevDiary: return UICopy::News_DevDiary();
      case NewsType::Fun: return UICopy::News_Fun();
      case NewsType::Competitions: return UICopy::News_Competitions();
      case NewsType::Spotlight: return UICopy::News_Spotlight();
      case NewsType::Tips: return UICopy::News_Tips();
      case NewsType::LetsPlays: return UICopy::News_LetsPlay();
      case NewsType::CarChallenge: return UICopy::News_CarChallenge();
      case NewsType::FanArt: return UICopy::News_FanContent();
      case NewsType::Showcase: return UICopy::News_Showcase();
      case NewsType::CarShowcase: return UICopy::News_CarShowcase();
      case NewsType::Community: return UICopy::News_Community();
      case NewsType::CommunityCar: return UICopy::News_CommunityCar();
      default: return UICopy::News_News();
    }
  }();
  return row->copy();
}

engine::Color NewsDataItem::GetNewsTypeColor() const {
  using namespace UIColors;
  if (engine::EnumNames<NewsType>::Of(category).empty()) return News_Green;
  // The first digit of a category's number stands for its group: 1 for announcements, 2 for updates of the game … Groups without a
  // colour of their own, such as 6 for the community, are green.
  constexpr engine::Color groupColors[] = {News_Yellow, News_Blue, News_Orange, News_Purple, News_Red};
  const int group = int(category) / 10 - 1;  // from 0
  return group >= 0 && group < int(std::size(groupColors)) ? groupColors[group] : News_Green;
}

static engine::Routine ReportAsRead(int id) {
  const Row<DServerCall> call = Data_Common::ServerCalls().newsRead();
  while (!call->CanStartCall()) co_await engine::NextFrame();  // the call handles one item at a time
  call->Call(Value::List{id});
}
void NewsDataItem::MarkAsRead() {
  viewed = true;
  ProfileRoutines::Start(ReportAsRead(id));
  Storage::User().NewsData().OnNewsChanged();
}

bool NewsDataItem::HasButtonAction() const {
  using Action = ButtonActionType;
  const bool needsUrl = buttonAction == Action::ExternalLink || buttonAction == Action::ExternalVideo;
  return buttonAction != Action::None && !(needsUrl && buttonUrl.empty());
}

void NewsDataItem::DownloadMainImage() {
  if (mainImageUrl.empty()) return;
  isDownloadingImage = true;
  WebHelpers::LoadImageFromUrl(mainImageUrl, engine::Then([item = shared_from_this()](engine::Ref<engine::Texture> image) {
    item->mainImageTexture = image;
    item->isDownloadingImage = false;
    item->onMainImageDownloadFinished(image);
  }));
}
void NewsDataItem::GetMainImageTexture(const ImageCallback& callback) {
  onMainImageDownloadFinished = callback;
  if (!isDownloadingImage) callback(mainImageTexture);
}
