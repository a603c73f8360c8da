/*
 * Packs and unpacks zlib data, and writes digests and percent-encoded text as plain strings.
 * Unpacking is the only operation here that reports failure, with an empty optional.
 */
#include "engine/Codec.h"

#include <openssl/evp.h>
#include <zlib.h>

#include <cstring>

namespace {

std::string digestHex(std::string_view data, const EVP_MD* algorithm) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_Digest(data.data(), data.size(), digest, &size, algorithm, nullptr);
    return fmt::format("{:02x}", fmt::join(digest, digest + size, ""));
}

}  // namespace

std::string zlibCompress(std::string_view data) {
    // compressBound gives the worst case, as packed data can be larger than its source; `compress`
    // then sets `size` to the length really used.
    uLongf size = compressBound(data.size());
    std::string packed(size, '\0');
    compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(data.data()), data.size());
    packed.resize(size);
    return packed;
}

std::optional<std::string> zlibDecompress(std::string_view zlibData, std::size_t maxBytes) {
    z_stream stream{};
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(zlibData.data()));
    stream.avail_in = uInt(zlibData.size());
    if (inflateInit(&stream) != Z_OK) return {};
    std::string data;
    int state = Z_OK;
    while (state == Z_OK && data.size() <= maxBytes) {
        const std::size_t done = data.size();
        // The buffer may grow to one byte more than `maxBytes`, which reveals data that is too
        // long. With 100 bytes of input and a limit of 1000, it has 601 bytes at first and then
        // 1001.
        data.resize(std::min(maxBytes, std::max(done * 2, zlibData.size() * 6)) + 1);
        stream.next_out = reinterpret_cast<Bytef*>(data.data() + done);
        stream.avail_out = uInt(data.size() - done);
        state = inflate(&stream, Z_NO_FLUSH);
        // Cuts off the unused end, so that the size is again the number of bytes unpacked, where
        // the next round continues.
        data.erase(data.size() - stream.avail_out);
    }
    inflateEnd(&stream);
    // Input that is cut short or damaged never reaches Z_STREAM_END, so no partial data is
    // returned.
    if (state != Z_STREAM_END || data.size() > maxBytes) return {};
    return data;
}

std::string md5Hex(std::string_view data) {
    return digestHex(data, EVP_md5());
}

std::string sha256Hex(std::string_view data) {
    return digestHex(data, EVP_sha256());
}

std::string percentEncoded(std::string_view text) {
    std::string encoded;
    // strchr would also find the terminating zero, hence the test of `c` first: a zero byte
    // becomes "%00".
    for (const char c : text)
        if ((c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c && std::strchr("-._~", c)))
            encoded += c;
        else
            fmt::format_to(std::back_inserter(encoded), "%{:02X}", static_cast<unsigned char>(c));
    return encoded;
}
