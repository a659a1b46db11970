#include "toolkit/assets/RemoteImages.h"
#include <algorithm>
#include <map>
#include "engine/animation/Tween.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "engine/core/Value.h"
#include "engine/render/Texture.h"
#include "engine/storage/FileAsync.h"
#include "engine/storage/Files.h"
#include "toolkit/assets/WebHelpers.h"

using namespace engine;
using Item = RemoteImageDatabase::Item;

static Static<std::map<std::string, Owned<Texture>>> loadedTextures;  // by the image's web address

// ---- the database and its file

static Static<std::vector<Item>> items;
static Static<bool> isDatabaseRead;
static Static<Ref<Tween>> saveTimer;

static constexpr int64_t itemExpiryTime = 7 * 24 * 3600;  // s
static int64_t Now() { return (Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond; }
static std::string DbFilePath() { return Files::DataFolder() + "/persitentDb"; }  // misspelt, but players have this file

std::string RemoteImageItem::Folder() const { return Files::DataFolder() + "/" + prefix; }

// Writes the file after a second without further requests, so that many requests cause only one write.
void RemoteImageDatabase::SaveSoon() {
  Kill(saveTimer);
  saveTimer = Tween::Delay(1, {WebHelpers::Instance().Get(), [] { Write(); }})->SetUnscaled();
}

void RemoteImageDatabase::Read() {
  if (isDatabaseRead) return;
  isDatabaseRead = true;
  if (!Files::Exists(DbFilePath())) return;
  try {
    const Value list = ReadJson(Files::ReadAllText(DbFilePath()));
    for (const Value& entry : list["value"].AsList()) {
      const auto item = std::make_shared<RemoteImageItem>(entry["uid"].AsText(), entry["url"].AsText(), entry["prefix"].AsText());
      item->creationDate = entry["creationDate"].AsText();
      item->timeLastRead = entry["timeLastRead"].AsLong();
      if (item->timeLastRead + itemExpiryTime < Now()) item->DeleteImageFromDisk();
      else items.push_back(item);
    }
  } catch (const std::exception& e) {  // the pictures are downloaded again
    LogError(std::string("Loading remote image database failed: ") + e.what());
  }
}

void RemoteImageDatabase::Write() {
  Value::List list;
  for (const Item& entry : items)  // "path" and "creationDate" only help people who read the file
    list.push_back(Value::Map{{"uid", entry->uid}, {"url", entry->url}, {"path", entry->Folder()}, {"prefix", entry->prefix},
        {"creationDate", entry->creationDate}, {"timeLastRead", entry->timeLastRead}});
  FileAsync::WriteAllText(DbFilePath(), WriteJson(Value::Map{{"value", std::move(list)}}));
}

Item RemoteImageDatabase::Get(const std::string& uid, const std::string& url, const std::string& prefix) {
  Read();
  const auto found = std::ranges::find(items, uid, [](const Item& item) { return item->uid; });
  Item item;
  if (found != items.end()) item = *found;
  else {
    item = items.emplace_back(std::make_shared<RemoteImageItem>(uid, url, prefix));
    item->creationDate = std::to_string(Now());
  }
  item->timeLastRead = Now();
  item->TryDownload(url);
  SaveSoon();
  return item;
}

void RemoteImageDatabase::UnloadAllTextureData() { loadedTextures.clear(); }

// ---- one picture

// The address is untrusted: the result must be a plain file name, which can't lead out of the folder.
std::string RemoteImageItem::GetFileNameFromUrl(const std::string& address) {
  std::string name = address.substr(0, address.find_first_of("?#"));
  name = name.substr(name.rfind('/') + 1);
  const bool isFile = !name.empty() && name[0] != '.' && name.size() < 100 &&
      std::ranges::all_of(name, [](unsigned char c) { return std::isalnum(c) || c == '.' || c == '-' || c == '_'; });
  return isFile ? name : "";
}

void RemoteImageItem::DeleteImageFromDisk() const {
  if (!GetFileNameFromUrl(url).empty()) Files::Delete(PathPlusFileName());
}

void RemoteImageItem::TryDownload(const std::string& address) {
  if (GetFileNameFromUrl(address) != GetFileNameFromUrl(url)) DeleteImageFromDisk();
  url = address;
  if (!GetFileNameFromUrl(url).empty() && !Files::Exists(PathPlusFileName())) Load();
}

void RemoteImageItem::GetTexture(TextureCallback callback) {
  const auto loaded = loadedTextures.find(url);
  if (loaded != loadedTextures.end()) return callback(loaded->second.get());
  pendingCallbacks.push_back(std::move(callback));
  if (!GetFileNameFromUrl(url).empty()) Load();
}

static Routine ReadFile(std::string path, Callback<std::span<const uint8_t>> done) {
  const auto task = FileAsync::ReadAllBytes(path);
  co_await task;
  done(task->Result());
}

void RemoteImageItem::Load() {
  if (isLoading || !WebHelpers::Instance()) return;
  isLoading = true;
  WebHelpers* const host = WebHelpers::Instance().Get();
  const std::string path = PathPlusFileName();
  if (Files::Exists(path)) {
    const auto onRead = [self = shared_from_this()](std::span<const uint8_t> file) {
      if (!self->FinishLoading(file)) self->DeleteImageFromDisk();  // the next request downloads it again
    };
    host->StartRoutine(ReadFile(path, To(host, onRead)));
    return;
  }
  WebHelpers::DownloadData(url, To(host, [self = shared_from_this(), path](const std::string& file) {
    const std::span<const uint8_t> bytes(reinterpret_cast<const uint8_t*>(file.data()), file.size());
    if (file.size() > maxFileSize) {
      LogWarning("The picture " + self->url + " is too large to be loaded");
      self->FinishLoading(/*file=*/{});
      return;
    }
    if (self->FinishLoading(bytes)) FileAsync::WriteAllBytes(path, {bytes.begin(), bytes.end()});
  }));
}

static TextureFormat FormatOfPkm(uint8_t version) {
  if (version == '2') return TextureFormat::ETC2_RGBA8;
  if (version == '1') return TextureFormat::ETC_RGB4;
  return TextureFormat::ARGB32;  // every other version stands for uncompressed pixels
}

// Decodes PNG, JPEG, or PKM: a header of 16 bytes with format and size, then the pixels. The file is untrusted, so width and height
// are limited; Unpack throws if the file has too few pixels for them.
static Owned<Texture> Decode(std::span<const uint8_t> file, const std::string& name) {
  if (file.size() <= 16 || file[0] != 'P' || file[1] != 'K' || file[2] != 'M') return Texture::Decode(file, name);
  const auto readSize = [&](size_t offset) { return Clamp(file[offset] << 8 | file[offset + 1], 1, 1920); };

  Owned<Texture> texture;
  try {
    texture = Texture::Unpack(readSize(12), readSize(14), FormatOfPkm(file[4]), file.subspan(16));
  } catch (const std::exception& e) {
    LogWarning("the picture " + name + " can't be read: " + e.what());
    return nullptr;
  }
  // A PKM file begins with the top row, but textures begin with the bottom row.
  for (int y = 0; y < texture->Height() / 2; ++y)
    std::swap_ranges(&texture->At(0, y), &texture->At(0, y) + texture->Width(), &texture->At(0, texture->Height() - 1 - y));
  return texture;
}

bool RemoteImageItem::FinishLoading(std::span<const uint8_t> file) {
  isLoading = false;
  if (file.empty()) return false;
  if (pendingCallbacks.empty()) return true;  // no caller needs the picture yet, so it isn't decoded
  Owned<Texture> texture = Decode(file, url);
  if (!texture) return false;
  const Ref<Texture> loadedTexture = texture.get();
  loadedTextures[url] = std::move(texture);
  for (auto& callback : std::exchange(pendingCallbacks, {})) callback(loadedTexture);
  return true;
}
