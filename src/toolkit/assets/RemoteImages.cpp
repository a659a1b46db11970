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

static Static<std::map<std::string, Owned<Texture>>> loadedTextures;  // by web address

// ---- the database and its file

static constexpr int64_t itemExpiryTime = 7 * 24 * 3600;  // s

static Static<std::vector<Item>> items;
static Static<bool> isDatabaseRead;
static Static<Ref<Tween>> saveTimer;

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
  for (const Item& item : items) {
    list.push_back(Value::Map{
        {"uid", item->uid},
        {"url", item->url},
        {"path", item->Folder()},  // only for people who read the file
        {"prefix", item->prefix},
        {"creationDate", item->creationDate},  // only for people who read the file
        {"timeLastRead", item->timeLastRead},
    });
  }
  FileAsync::WriteAllText(DbFilePath(), WriteJson(Value::Map{{"value", std::move(list)}}));
}

Item RemoteImageDatabase::Get(const std::string& uid, const std::string& url, const std::string& prefix) {
  Read();
  const auto found = std::ranges::find(items, uid, [](const Item& item) { return item->uid; });
  Item item = found == items.end() ? nullptr : *found;
  if (!item) {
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
  const std::string path = address.substr(0, address.find_first_of("?#"));
  const std::string name = path.substr(path.rfind('/') + 1);
  constexpr size_t maxLength = 100;
  const auto isAllowed = [](unsigned char c) { return std::isalnum(c) || c == '.' || c == '-' || c == '_'; };
  const bool isFileName = !name.empty() && name[0] != '.' && name.size() < maxLength && std::ranges::all_of(name, isAllowed);
  return isFileName ? name : "";
}

void RemoteImageItem::DeleteImageFromDisk() const {
  if (IsValid()) Files::Delete(PathPlusFileName());
}

// Only the file name identifies the picture, since the game's own server has another port in each run.
void RemoteImageItem::TryDownload(const std::string& address) {
  if (GetFileNameFromUrl(address) != GetFileNameFromUrl(url)) DeleteImageFromDisk();
  url = address;
  if (!Files::Exists(PathPlusFileName())) Load();
}

void RemoteImageItem::GetTexture(TextureCallback callback) {
  const auto loaded = loadedTextures.find(url);
  if (loaded != loadedTextures.end()) return callback(loaded->second.get());
  pendingCallbacks.push_back(std::move(callback));
  Load();
}

static Routine ReadFile(std::string path, Callback<std::span<const uint8_t>> done) {
  const auto task = FileAsync::ReadAllBytes(path);
  co_await task;
  done(task->Result());
}

void RemoteImageItem::Load() {
  WebHelpers* const host = WebHelpers::Instance().Get();
  if (isLoading || !IsValid() || !host) return;
  isLoading = true;
  const std::string path = PathPlusFileName();
  if (Files::Exists(path)) {
    const auto onRead = [self = shared_from_this(), address = url](auto file) { self->OnFileRead(address, file); };
    host->StartRoutine(ReadFile(path, To(host, onRead)));
  } else {
    const auto onDownloaded = [self = shared_from_this(), address = url](auto& file) { self->OnDownloaded(address, file); };
    WebHelpers::DownloadData(url, To(host, onDownloaded));
  }
}

void RemoteImageItem::OnFileRead(const std::string& address, std::span<const uint8_t> file) {
  isLoading = false;
  if (address != url) return Load();                     // the address has changed meanwhile
  if (!DecodeForCallbacks(file)) DeleteImageFromDisk();  // the next request downloads it again
}

void RemoteImageItem::OnDownloaded(const std::string& address, const std::string& file) {
  constexpr size_t maxFileSize = 4 << 20;  // bytes
  isLoading = false;
  if (address != url) return Load();  // the address has changed meanwhile
  if (file.empty()) return;           // the download has failed
  if (file.size() > maxFileSize) return LogWarning("The picture " + url + " is too large to be loaded");
  const std::span<const uint8_t> bytes(reinterpret_cast<const uint8_t*>(file.data()), file.size());
  if (DecodeForCallbacks(bytes)) FileAsync::WriteAllBytes(PathPlusFileName(), {bytes.begin(), bytes.end()});
}

// ---- decoding. The files are untrusted.

// Textures begin with the bottom row.
static void FlipRows(Texture& texture) {
  for (int y = 0; y < texture.Height() / 2; ++y) {
    uint32_t* const row = &texture.At(0, y);
    uint32_t* const oppositeRow = &texture.At(0, texture.Height() - 1 - y);
    std::swap_ranges(row, row + texture.Width(), oppositeRow);
  }
}

// A PKM file consists of a header and the pixels, beginning with the top row.
static constexpr size_t pkmHeaderSize = 16;  // bytes
static bool IsPkm(std::span<const uint8_t> file) {
  return file.size() > pkmHeaderSize && file[0] == 'P' && file[1] == 'K' && file[2] == 'M';
}

static TextureFormat PkmFormat(uint8_t version) {
  if (version == '2') return TextureFormat::ETC2_RGBA8;
  if (version == '1') return TextureFormat::ETC_RGB4;
  return TextureFormat::ARGB32;  // every other version stands for uncompressed pixels
}

// Returns null if the file has too few pixels for its size.
static Owned<Texture> DecodePkm(std::span<const uint8_t> file, const std::string& name) {
  constexpr size_t versionOffset = 4;  // bytes, as the next two
  constexpr size_t widthOffset = 12;
  constexpr size_t heightOffset = 14;
  constexpr int maxSize = 1920;  // pixels
  const auto readSize = [&](size_t offset) { return Clamp(file[offset] << 8 | file[offset + 1], 1, maxSize); };
  try {
    Owned<Texture> texture =
        Texture::Unpack(readSize(widthOffset), readSize(heightOffset), PkmFormat(file[versionOffset]), file.subspan(pkmHeaderSize));
    FlipRows(*texture);
    return texture;
  } catch (const std::exception& e) {
    LogWarning("the picture " + name + " can't be read: " + e.what());
    return nullptr;
  }
}

bool RemoteImageItem::DecodeForCallbacks(std::span<const uint8_t> file) {
  if (pendingCallbacks.empty()) return !file.empty();  // no caller needs the picture yet, so it isn't decoded
  Owned<Texture> texture = IsPkm(file) ? DecodePkm(file, url) : Texture::Decode(file, url);
  if (!texture) return false;
  const Ref<Texture> loadedTexture = texture.get();
  loadedTextures[url] = std::move(texture);
  for (auto& callback : std::exchange(pendingCallbacks, {})) callback(loadedTexture);
  return true;
}
