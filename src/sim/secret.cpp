#include "sim/secret.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <sys/random.h>

#include <span>

#include "core/error.h"
#include "core/text.h"

namespace {

std::string Digits(std::span<const unsigned char> bytes) {
  std::string digits;
  for (const unsigned char byte : bytes) digits += text::Format("%02x", {byte});
  return digits;
}

std::string Digest(std::string_view text, const std::string& salt, int rounds) {
  unsigned char digest[32];
  const int done =
      PKCS5_PBKDF2_HMAC(text.data(), static_cast<int>(text.size()),
                        reinterpret_cast<const unsigned char*>(salt.data()),
                        static_cast<int>(salt.size()), rounds, EVP_sha256(), sizeof digest, digest);
  Assert(done == 1, "no digest");
  return Digits(digest);
}

}  // namespace

std::string Secret::Invent() {
  unsigned char bytes[16];
  Assert(getentropy(bytes, sizeof bytes) == 0, "no random bytes");
  return Digits(bytes);
}

void Secret::Set(std::string_view text, int rounds) {
  m_Rounds = rounds;
  m_Salt = Invent();
  m_Digest = Digest(text, m_Salt, m_Rounds);
}

Secret Secret::Check(std::string_view text, int rounds) const {
  if (IsSet()) return Matches(text) ? *this : Secret();
  Secret first;
  first.Set(text, rounds);
  return first;
}

bool Secret::Matches(std::string_view text) const {
  if (!IsSet()) return false;
  const std::string digest = Digest(text, m_Salt, m_Rounds);
  return digest.size() == m_Digest.size() &&
         CRYPTO_memcmp(digest.data(), m_Digest.data(), digest.size()) == 0;
}
