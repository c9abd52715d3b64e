/*
 * Computes MD5 digests with OpenSSL, for bytes in memory or for a file read in pieces of 64 KiB,
 * which never has to fit into memory as a whole.
 */
#include "platform/os/md5.h"

#include <openssl/evp.h>

#include <fstream>

Md5::Md5() : context(EVP_MD_CTX_new()) {
  if (!context || !EVP_DigestInit_ex(context, EVP_md5(), nullptr)) throw Error("OpenSSL can't compute MD5 here");
}
Md5::~Md5() { EVP_MD_CTX_free(context); }
void Md5::add(std::string_view bytes) { EVP_DigestUpdate(context, bytes.data(), bytes.size()); }
std::string Md5::digits() {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  EVP_DigestFinal_ex(context, digest, &size);
  std::string out;
  // The high half of each byte comes first: 0x3f gives "3f".
  for (unsigned i = 0; i < size; ++i)
    for (int nibble : {digest[i] >> 4, digest[i] & 15}) out += "0123456789abcdef"[nibble];
  return out;
}

std::string md5(std::string_view bytes) {
  Md5 sum;
  sum.add(bytes);
  return sum.digits();
}
std::string md5OfFile(const std::filesystem::path& path) {
  std::ifstream in(path, std::ios::binary);
  if (!in || !std::filesystem::is_regular_file(path)) return {};
  Md5 sum;
  std::vector<char> piece(1 << 16);
  while (in) {
    in.read(piece.data(), std::streamsize(piece.size()));
    // The last piece is mostly short and ends the loop, but gcount() still tells how many bytes it
    // brought.
    sum.add({piece.data(), size_t(in.gcount())});
  }
  // Reaching the end doesn't set bad(); a failed read does.
  return in.bad() ? std::string() : sum.digits();
}
bool isMd5(std::string_view digits) { return digits.size() == 32 && digits.find_first_not_of("0123456789abcdefABCDEF") == digits.npos; }
