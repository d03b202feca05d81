/*
 * Keeps a private key and a self-signed certificate for it as two PEM files. In reads both and
 * returns at once if Serves accepts them; otherwise it makes a key if none can be read, has Sign
 * build a certificate around it, and writes what is new. NameOfKey needs the certificate's file
 * alone.
 */
#include "server/Certificate.h"

#include <arpa/inet.h>
#include <openssl/bio.h>
#include <openssl/ec.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <memory>
#include <stdexcept>

#include "engine/base/Files.h"
#include "engine/base/LastingFile.h"
#include "engine/base/text/Codec.h"

namespace server {

// Gives unique_ptr the OpenSSL function that frees each kind of object, so that an early return or
// a throw frees it too.
template <auto Free>
struct Freed {
    void operator()(auto* made) const { Free(made); }
};
using Key = std::unique_ptr<EVP_PKEY, Freed<EVP_PKEY_free>>;
using Paper = std::unique_ptr<X509, Freed<X509_free>>;
using Memory = std::unique_ptr<BIO, Freed<BIO_free_all>>;

// `value` is in the syntax of OpenSSL's configuration files. X509_add_ext adds a copy, so the
// extension made here is freed afterwards.
static void AddExtension(X509* paper, int kind, const std::string& value) {
    X509V3_CTX context;
    X509V3_set_ctx_nodb(&context);
    X509V3_set_ctx(&context, paper, paper, nullptr, nullptr, 0);
    X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, &context, kind, value.c_str());
    if (!extension) throw std::runtime_error("a certificate can't be made for " + value);
    X509_add_ext(paper, extension, -1);
    X509_EXTENSION_free(extension);
}

static bool IsAddress(const std::string& host) {
    unsigned char bytes[16];
    return inet_pton(AF_INET, host.c_str(), bytes) == 1 || inet_pton(AF_INET6, host.c_str(), bytes) == 1;
}

// Clients look for a literal address among the IP entries and for a name among the DNS entries:
// the host "racer" adds ",DNS:racer".
static std::string NamesFor(const std::string& host) {
    std::string names = "IP:127.0.0.1,IP:::1,DNS:localhost";
    if (!host.empty()) names += (IsAddress(host) ? ",IP:" : ",DNS:") + host;
    return names;
}

static Paper Sign(EVP_PKEY* key, const std::string& host) {
    Paper paper(X509_new());
    // Versions count from 0, so 2 means X.509 v3, the first with extensions.
    X509_set_version(paper.get(), 2);
    ASN1_INTEGER_set(X509_get_serialNumber(paper.get()), 1);
    // At all times: this machine's clock may be years off today and right tomorrow.
    ASN1_TIME_set_string_X509(X509_getm_notBefore(paper.get()), "19700101000000Z");
    ASN1_TIME_set_string_X509(X509_getm_notAfter(paper.get()), "99991231235959Z");
    X509_set_pubkey(paper.get(), key);
    X509_NAME* name = X509_get_subject_name(paper.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("Skidmoor"), -1, -1, 0);
    X509_set_issuer_name(paper.get(), name);
    AddExtension(paper.get(), NID_basic_constraints, "critical,CA:TRUE,pathlen:0");
    AddExtension(paper.get(), NID_subject_alt_name, NamesFor(host));
    // Comes last: the signature covers all the fields set above, and a later change would make it
    // invalid.
    X509_sign(paper.get(), key, EVP_sha256());
    return paper;
}

// The bytes belong to `memory`, so the string takes a copy of them.
static std::string TextOf(BIO* memory) {
    char* text = nullptr;
    const long size = BIO_get_mem_data(memory, &text);
    return {text, static_cast<std::size_t>(size)};
}

// True when clients that reach this host would accept it now.
static bool Serves(X509* paper, EVP_PKEY* key, const std::string& host) {
    // X509_cmp_current_time gives 0 for a time it can't read, so such a certificate is refused. An
    // empty host skips the check of names.
    return X509_check_private_key(paper, key) == 1 && X509_cmp_current_time(X509_get0_notBefore(paper)) < 0 &&
           X509_cmp_current_time(X509_get0_notAfter(paper)) > 0 &&
           (host.empty() || (IsAddress(host) ? X509_check_ip_asc(paper, host.c_str(), 0)
                                             : X509_check_host(paper, host.data(), host.size(), 0, nullptr)) == 1);
}

// Hashes the public key, not the whole certificate, so the name stays the same when In signs a new
// certificate with the kept key.
std::string Certificate::NameOfKey(const std::filesystem::path& file) {
    const std::string text = engine::Files::Read(file).value_or("");
    const Memory source(BIO_new_mem_buf(text.data(), static_cast<int>(text.size())));
    const Paper paper(PEM_read_bio_X509(source.get(), nullptr, nullptr, nullptr));
    unsigned char name[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    if (!paper || X509_pubkey_digest(paper.get(), EVP_sha256(), name, &length) != 1) return "";
    return engine::HexText({reinterpret_cast<const char*>(name), length});
}

// What is missing, damaged or out of date is made anew. The key stays while it can be read: whoever trusts an earlier
// certificate of it trusts the next one.
Certificate Certificate::In(const std::filesystem::path& folder, const std::string& host) {
    const Certificate made{folder / "certificate.pem", folder / "key.pem"};
    const std::string keyKept = engine::Files::Read(made.KeyFile).value_or("");
    const std::string paperKept = engine::Files::Read(made.File).value_or("");
    // These buffers don't copy: the two strings must live until the PEM is parsed.
    const Memory keySource(BIO_new_mem_buf(keyKept.data(), static_cast<int>(keyKept.size())));
    const Memory paperSource(BIO_new_mem_buf(paperKept.data(), static_cast<int>(paperKept.size())));
    Key key(PEM_read_bio_PrivateKey(keySource.get(), nullptr, nullptr, nullptr));
    const Paper known(PEM_read_bio_X509(paperSource.get(), nullptr, nullptr, nullptr));
    // A changed host leads on to the code below, too: it gets a new certificate with the old key.
    if (key && known && Serves(known.get(), key.get(), host)) return made;

    bool written = true;
    if (!key) {
        key.reset(EVP_EC_gen("P-256"));
        const Memory keyText(BIO_new(BIO_s_mem()));
        PEM_write_bio_PrivateKey(keyText.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr);
        written = engine::LastingFile::Write(made.KeyFile, TextOf(keyText.get()), true);
    }
    const Paper paper = Sign(key.get(), host);
    const Memory paperText(BIO_new(BIO_s_mem()));
    PEM_write_bio_X509(paperText.get(), paper.get());
    // If the key can't be written, the certificate isn't either. If the process stops between the
    // two writes, the next call finds no certificate that fits the key, and signs a new one.
    if (!written || !engine::LastingFile::Write(made.File, TextOf(paperText.get())))
        throw std::runtime_error(folder.string() + ": the certificate can't be written");
    return made;
}

}  // namespace server
