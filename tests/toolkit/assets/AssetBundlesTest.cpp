/*
 * Checks how bundles of assets are downloaded, compared with their hash, cached, loaded and
 * unloaded, and how their tar archives are written and read. The fixture serves an archive made in
 * memory from a local server and counts the downloads, while Load turns the manager's callback
 * into a return value. Tests change the expected hash or the cached files, and conclude from the
 * answers and the count where a bundle came from.
 */
#include <atomic>
#include <optional>
#include <set>
#include "engine/net/Ciphers.h"
#include "engine/render/Texture.h"
#include "engine/storage/Files.h"
#include "engine/storage/Tar.h"
#include "tests/HttpServer.h"
#include "tests/World.h"
#include "toolkit/assets/AssetBundles.h"

using namespace engine;
using Manager = AssetBundleManager;

namespace {

// Folders, capitals and endings are there on purpose: the manager has to shorten
// "Textures/Sky_Night.png" to "sky_night".
std::string MakeTown() {
  const std::vector<uint8_t> picture = Texture::Create(4, 4)->EncodePng();
  return WriteTar({
      {"Textures/Sky_Night.png", {picture.begin(), picture.end()}},
      {"widgets/Lamp.json", R"({ "rect": "fill" })"},
  });
}

// A file server with the bundle "town", which contains a picture and a template.
struct Bundles : testing::Test {
  const std::string archive = MakeTown();
  // Calculated from the archive, which must therefore be declared first, as members are
  // initialized in the order of their declaration.
  const std::string hash = ToHex(Md5(archive));
  // Atomic, because the server's handler counts on another thread than the test's.
  std::atomic<int> downloads = 0;
  // Declared after the archive and the counter, which its handler uses, and so destroyed before
  // them.
  HttpServer server;
  world::CapturedLog logged;  // withholds the expected errors from the terminal

  Bundles() {
    // All devices use the folder "Android", see AssetBundles.cpp.
    server.Get("/Android/town", [this](const httplib::Request&, httplib::Response& answer) {
      ++downloads;
      answer.set_content(archive, "application/x-tar");
    });
    server.Start();
  }

  Manager::BundleSource Town() const { return {.name = "town", .address = server.Address(), .hash = hash}; }

  struct Answer {
    bool isLoaded = false;
    std::string error;
  };
  // Returns what the callback of LoadBundle receives.
  static Answer Load(const Manager::BundleSource& source) {
    // Stays empty until the callback has run. If it never runs, the expectation below fails and
    // the caller gets an answer that says "not loaded".
    std::optional<Answer> answer;
    Manager::LoadBundle(source, Then([&](const std::string&, bool isLoaded, const std::string& error) {
      answer = {.isLoaded = isLoaded, .error = error};
    }));
    EXPECT_TRUE(world::Await([&] { return answer.has_value(); }));
    return answer.value_or(Answer());
  }
};

}  // namespace

TEST_F(Bundles, RejectAnotherVersion) {
  Manager::BundleSource newVersion = Town();
  // As long as a real MD5 in hexadecimal digits, but not that of the archive: the download works
  // and only the comparison fails.
  newVersion.hash = std::string(32, 'a');
  EXPECT_FALSE(Load(newVersion).isLoaded);
  EXPECT_EQ(Manager::GetCacheSize(), 0);
}

TEST_F(Bundles, AreLoadedOnlyOnce) {
  EXPECT_TRUE(Load(Town()).isLoaded);
  const Answer answer = Load(Town());
  EXPECT_TRUE(answer.isLoaded);
  // The error has a text although the bundle is loaded, so callers must judge success by isLoaded.
  EXPECT_EQ(answer.error, "Already loaded");
}

TEST_F(Bundles, AssetsAreFoundByTheirShortNames) {
  ASSERT_TRUE(Load(Town()).isLoaded);
  EXPECT_THAT(Manager::GetAssetNamesInBundle("town"), testing::ElementsAre("lamp", "sky_night"));
  const Ref<Texture> sky = Manager::LoadAsset<Texture>("Sky_Night", /*bundle=*/"");
  ASSERT_TRUE(sky);
  // Neither capitals nor the missing name of the bundle make a difference: both calls return the
  // same object.
  EXPECT_EQ(sky, Manager::LoadAsset<Texture>("sky_night", "town"));
  EXPECT_TRUE(Manager::LoadAsset<SceneObject>("lamp", "town"));
  EXPECT_FALSE(Manager::LoadAsset<Texture>("lamp", "town")) << "a template is taken for a picture";
}

TEST_F(Bundles, AssetsSurviveUntilTheirBundleIsLoadedAgain) {
  ASSERT_TRUE(Load(Town()).isLoaded);
  const Ref<Texture> sky = Manager::LoadAsset<Texture>("sky_night", "town");
  // Without destroying instances, the picture stays valid and the names of the assets stay known,
  // though the bundle no longer counts as loaded.
  Manager::UnloadBundle("town", /*destroyInstances=*/false);
  EXPECT_TRUE(sky);
  EXPECT_FALSE(Manager::IsBundleLoaded("town"));
  EXPECT_TRUE(Manager::IsAssetInBundle("lamp", "town"));
  ASSERT_TRUE(Load(Town()).isLoaded);
  EXPECT_FALSE(sky) << "the old asset is still in memory, in addition to the new one";
}

// Loads the bundle and unloads it again, once its archive has been stored.
static void LoadAndUnload(const Manager::BundleSource& source) {
  ASSERT_TRUE(Bundles::Load(source).isLoaded);
  ASSERT_TRUE(world::Await([&] { return Manager::IsBundleCached(source); }));
  Manager::UnloadBundle(source.name, /*destroyInstances=*/true);
}

TEST_F(Bundles, AreDownloadedOnce) {
  LoadAndUnload(Town());
  EXPECT_TRUE(Load(Town()).isLoaded);
  // The second load was served from the cache.
  EXPECT_EQ(downloads, 1);
}

TEST_F(Bundles, AreDownloadedAgainIfTheCacheIsDamaged) {
  LoadAndUnload(Town());
  // Overwrites every cached file, so no intact copy is left and the bundle must come from the
  // server again.
  for (const std::string& file : Files::List(Files::DataFolder() + "/AssetBundles")) Files::WriteAllText(file, "half of it");
  EXPECT_TRUE(Load(Town()).isLoaded);
  EXPECT_EQ(downloads, 2);
}

TEST_F(Bundles, AssetsWaitForTheirBundle) {
  // The answers may arrive in any order, and one asset is requested twice; a multiset sorts them
  // and keeps duplicates.
  std::multiset<std::string> found;
  std::multiset<std::string> missing;
  for (const std::string asset : {"sky_night", "sky_night", "sky_day"}) {
    // Copies the asset's name, since the loop's variable is gone when the answer arrives.
    const auto onAnswer = [&, asset](Ref<Texture> picture) { (picture ? found : missing).insert(asset); };
    Manager::LoadAssetAsync<Texture>(asset, Town(), Then(onAnswer));
  }
  EXPECT_TRUE(world::Await([&] { return found.size() + missing.size() == 3; }));
  EXPECT_THAT(found, testing::ElementsAre("sky_night", "sky_night"));
  EXPECT_THAT(missing, testing::ElementsAre("sky_day"));
  // All three requests share one download, even the one for an asset that doesn't exist.
  EXPECT_EQ(downloads, 1);
}

// ---- the archives

TEST(Tar, ReadsWhatItHasWritten) {
  // 700 bytes fill one of tar's 512-byte blocks and part of a second, so padding is tested too;
  // the empty file has no content blocks at all.
  const TarFiles files{{"a/b.txt", std::string(700, 'x')}, {"c", ""}};
  EXPECT_EQ(ReadTar(WriteTar(files)), files);
  EXPECT_TRUE(ReadTar("").empty());
}

TEST(Tar, RejectsDamagedArchives) {
  std::string damaged = WriteTar({{"a", "x"}});
  constexpr size_t sizeDigit = 130;  // position in the first file's header, which has a checksum
  // Turns a digit into its neighbour, such as 0 into 1. The size remains a readable number, so the
  // checksum has to reveal the damage.
  damaged[sizeDigit] ^= 1;
  EXPECT_THROW(ReadTar(damaged), std::invalid_argument);
}

TEST(Tar, RejectsPathsThatLeadOutOfTheArchive) { EXPECT_THROW(ReadTar(WriteTar({{"../c", "x"}})), std::invalid_argument); }
