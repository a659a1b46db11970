#include "engine/net/Ciphers.h"
#include "game/profile/Encrypter.h"
#include "tests/World.h"

// Servers and stored files rely on the format, and on the default key in assets/servers.json. This text was encrypted by another
// program. Its first two bytes, 0x31 and 0x0D, choose the part of the key, and the bytes that are negated.
TEST(Encrypter, ReadsTheFormatOfStoredFiles) {
  constexpr const char* encrypted = "MQ0AAAAAAAHufy28A9Z+zA==";
  for (const char* key : {"", "7 chars"})  // keys of fewer than 8 characters stand for the default key
    EXPECT_EQ(Encrypter::DecryptFromString(encrypted, key), "{\"a\":1}");
}

TEST(Encrypter, DecryptsWhatItHasEncrypted) {
  for (const char* key : {"", "exactly8", "a session's id of 20"})
    for (size_t length : {1, 8, 9, 1000}) {
      const std::string text(length, 'x'), sealed = Encrypter::EncryptToString(text, key);
      constexpr size_t block = 8;  // bytes, also of the initialisation vector, which comes first
      const size_t blocks = 1 + (length + block - 1) / block;
      EXPECT_EQ(engine::FromBase64(sealed).size(), blocks * block);
      EXPECT_NE(sealed, Encrypter::EncryptToString(text, key));  // uses another initialisation vector each time
      EXPECT_EQ(Encrypter::DecryptFromString(sealed, key), text);
    }
}
