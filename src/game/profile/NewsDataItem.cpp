/*
 * Turns an entry of the server's news into an article and derives from it what the menus show. The
 * constructor fills the fields, which stay fixed except for the read state and the main image.
 * MarkAsRead changes the article at once and leaves the server call to a routine that waits for
 * its turn. DownloadMainImage has to run before GetMainImageTexture can deliver an image; a
 * request made during the download is answered when it ends.
 */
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

// ---- reading the server's data

static std::string_view WithoutLineEnds(std::string_view text) {  // removes line breaks at both ends
  constexpr std::string_view lineEnds = "\r\n";
  const size_t first = text.find_first_not_of(lineEnds);
  // Covers empty texts and those of line breaks only, for which substr would throw. Otherwise,
  // "\nHello\r\n" has its first other character at 1 and its last at 5, so 5 characters from 1
  // remain.
  if (first == text.npos) return "";
  return text.substr(first, text.find_last_not_of(lineEnds) + 1 - first);
}

// Returns the paragraphs of the text and, between them, the addresses of its images: <img src="ADDRESS">
static std::vector<std::string> ParseBody(const std::string& text) {
  constexpr std::string_view imageStart = "<img src=\"", imageEnd = "\">";
  if (text.empty()) return {};
  std::vector<std::string> sections;
  std::string_view rest = text;
  // Paragraphs and addresses alternate, starting and ending with a paragraph: A<img src="u">B
  // gives "A", "u", "B". A paragraph is added even if it is empty, as before an image at the very
  // start, so addresses have odd indices.
  for (size_t imageAt = rest.find(imageStart); imageAt != rest.npos; imageAt = rest.find(imageStart)) {
    const size_t addressAt = imageAt + imageStart.size();
    const size_t addressEnd = rest.find(imageEnd, addressAt);
    // The unfinished tag stays in the rest and becomes part of the last paragraph.
    if (addressEnd == rest.npos) break;  // the image's tag is incomplete
    sections.emplace_back(WithoutLineEnds(rest.substr(0, imageAt)));
    sections.emplace_back(WithoutLineEnds(rest.substr(addressAt, addressEnd - addressAt)));
    rest.remove_prefix(addressEnd + imageEnd.size());
  }
  sections.emplace_back(WithoutLineEnds(rest));
  return sections;
}

static int NumberOr(const Value& value, int valueDefault) { return value.IsNumber() ? value.AsInt() : valueDefault; }

// Members are initialised in the order of their declaration in the class, not in the order of this
// list. Since url reads buttonAction and buttonUrl, both must stay declared before it.
NewsDataItem::NewsDataItem(const Value& data)
    : id(NumberOr(data["id"], -1)),
      featured(data["featured"].AsLong()),
      isCritical(data["alert"].AsLong()),
      category(NewsType(NumberOr(data["category"], int(NewsType::None)))),
      dateStamp(DateTimeHelpers::UnixTimeToTicks(data["dateUTC"].AsLong())),
      title(data.Has("title") ? data["title"].ToText() : "Error"),
      featureSubtitle(data["cta"].AsText()),
      thumbnailUrl(data["thumbImage"].AsText()),
      mainImageUrl(data["image"].AsText()),
      newsData(data["newsData"].AsText()),
      body(ParseBody(data["body"].AsText())),
      buttonAction(ButtonActionType(data["buttonAction"].AsInt())),
      buttonCaption(data["buttonCaption"].AsText()),
      buttonUrl(data["buttonUrl"].AsText()),
      url(buttonAction == ButtonActionType::ExternalVideo ? buttonUrl : data["referenceUrl"].AsText()),
      isLink(!data["referenceUrl"].AsText().empty()),
      viewed(data["viewed"].AsLong() > 0) {}

// ---- texts and colours

std::string NewsDataItem::GetDateString() const {
  constexpr int64_t ticksPerHour = 3600 * engine::Clock::TicksPerSecond;
  // Divisions drop the remainder: 119 minutes count as one hour, and 71 hours as 2 days. A date in
  // the future gives zero or less, which is shown as just now.
  const int64_t hours = (UnbiasedTime::Now() - dateStamp) / ticksPerHour;
  if (hours < 1) return UICopy::News_Date_JustNow()->copy();
  if (hours == 1) return UICopy::News_Date_HourAgo()->copy();
  if (hours < 24) return UICopy::News_Date_HoursAgo()->Vars(hours);
  return UICopy::News_Date_DaysAgo()->Vars(hours / 24);
}

static Row<DCopy> NewsTypeName(NewsDataItem::NewsType category) {
  using enum NewsDataItem::NewsType;
  switch (category) {
    case Announcements: return UICopy::News_Announcements();
    case Misc: return UICopy::News_Misc();
    case PatchNotes: return UICopy::News_PatchNotes();
    case GameUpdates: return UICopy::News_GameUpdates();
    case DevDiary: return UICopy::News_DevDiary();
    case Fun: return UICopy::News_Fun();
    case Competitions: return UICopy::News_Competitions();
    case Spotlight: return UICopy::News_Spotlight();
    case Tips: return UICopy::News_Tips();
    case LetsPlays: return UICopy::News_LetsPlay();
    case CarChallenge: return UICopy::News_CarChallenge();
    case FanArt: return UICopy::News_FanContent();
    case Showcase: return UICopy::News_Showcase();
    case CarShowcase: return UICopy::News_CarShowcase();
    case Community: return UICopy::News_Community();
    case CommunityCar: return UICopy::News_CommunityCar();
    // Besides News, this covers None, the two community event categories and numbers that the
    // enumeration doesn't have.
    default: return UICopy::News_News();
  }
}
std::string NewsDataItem::GetNewsTypeString() const { return NewsTypeName(category)->copy(); }

engine::Color NewsDataItem::GetNewsTypeColor() const {
  using enum NewsType;
  switch (category) {
    case News:
    case Announcements:
    case Misc: return UIColors::News_Yellow;
    case PatchNotes:
    case GameUpdates:
    case DevDiary: return UIColors::News_Blue;
    case Fun:
    case Competitions:
    case Spotlight: return UIColors::News_Orange;
    case Tips:
    case LetsPlays:
    case CarChallenge: return UIColors::News_Purple;
    case FanArt:
    case Showcase:
    case CarShowcase: return UIColors::News_Red;
    // Green stands for the community categories, but also for None and unknown numbers.
    default: return UIColors::News_Green;
  }
}

// ---- what the player does

bool NewsDataItem::HasButtonAction() const {
  // Deep links lead to places in the game and need no address. An external action without one
  // counts as no action.
  const bool needsUrl = buttonAction == ButtonActionType::ExternalLink || buttonAction == ButtonActionType::ExternalVideo;
  if (needsUrl) return !buttonUrl.empty();
  return buttonAction != ButtonActionType::None;
}

// The routine gets a copy of the id rather than the article, so it can go on waiting after the
// article is gone.
static engine::Routine ReportAsRead(int id) {
  const Row<DServerCall> call = Data_Common::ServerCalls().newsRead();
  while (!call->CanStartCall()) co_await engine::NextFrame();  // the call handles one item at a time
  call->Call(Value::List{id});
}

void NewsDataItem::MarkAsRead() {
  // Set before OnNewsChanged, so that code reacting to it already finds the article read, without
  // waiting for the server.
  viewed = true;
  ProfileRoutines::Start(ReportAsRead(id));
  Storage::User().NewsData().OnNewsChanged();
}

// ---- main image

void NewsDataItem::DownloadMainImage() {
  if (mainImageUrl.empty()) return;
  isDownloadingImage = true;
  // shared_from_this requires that a shared pointer already owns the article; it throws for one on
  // the stack.
  WebHelpers::LoadImageFromUrl(mainImageUrl, engine::Then([item = shared_from_this()](engine::Ref<engine::Texture> image) {
    // The texture and the flag are updated before the callback runs. If the callback asks for the
    // image again, it gets it at once instead of being stored for a download that has ended.
    item->mainImageTexture = image;
    item->isDownloadingImage = false;
    item->onMainImageDownloadFinished(image);
  }));
}

void NewsDataItem::GetMainImageTexture(const ImageCallback& callback) {
  // Without a running download, the callback runs before this function returns, with null if no
  // image was loaded.
  if (isDownloadingImage) onMainImageDownloadFinished = callback;
  else callback(mainImageTexture);
}
