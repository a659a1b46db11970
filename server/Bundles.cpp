/*
 * Packs a bundle's assets into a tar archive in memory, and uses the MD5 of that archive as the
 * bundle's version, so a changed file changes the version.
 */
#include "server/Bundles.h"
#include "engine/core/Assets.h"
#include "engine/net/Ciphers.h"
#include "engine/storage/Tar.h"

namespace server {

std::string BundleArchive(const std::string& name) {
  const std::string folder = "server/bundles/" + name + "/";
  engine::TarFiles files;
  // Names are relative to the folder: "server/bundles/x/a.jpg" becomes "a.jpg".
  for (const std::string& path : engine::ListAssets(folder, "")) files[path.substr(folder.size())] = engine::ReadAsset(path);
  return files.empty() ? "" : engine::WriteTar(files);
}

engine::Value DescribeBundle(const std::string& name, const std::string& serverAddress) {
  const std::string url = serverAddress + "bundles";  // the game appends its platform and the bundle's name
  const std::string hash = engine::ToHex(engine::Md5(BundleArchive(name)));
  return engine::Value::Map{{"bundle", name}, {"url", url}, {"hash", hash}};
}

}  // namespace server
