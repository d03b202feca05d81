#include "server/Certificate.h"

#include <openssl/bio.h>
#include <openssl/ec.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <memory>
#include <optional>
#include <stdexcept>

#include "engine/base/Files.h"

namespace server {

template <auto Free>
struct Freed {
    void operator()(auto* made) const { Free(made); }
};
using Key = std::unique_ptr<EVP_PKEY, Freed<EVP_PKEY_free>>;
using Paper = std::unique_ptr<X509, Freed<X509_free>>;
using Memory = std::unique_ptr<BIO, Freed<BIO_free_all>>;

static void AddExtension(X509* paper, int kind, const std::string& value) {
    X509V3_CTX context;
    X509V3_set_ctx_nodb(&context);
    X509V3_set_ctx(&context, paper, paper, nullptr, nullptr, 0);
    X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, &context, kind, value.c_str());
    if (!extension) throw std::runtime_error("a certificate can't be made for " + value);
    X509_add_ext(paper, extension, -1);
    X509_EXTENSION_free(extension);
}

static std::string NamesFor(const std::string& host) {
    std::string names = "IP:127.0.0.1,IP:::1,DNS:localhost";
    if (!host.empty()) names += (host.find_first_not_of("0123456789.") == std::string::npos ? ",IP:" : ",DNS:") + host;
    return names;
}

static Paper Sign(EVP_PKEY* key, const std::string& host) {
    Paper paper(X509_new());
    X509_set_version(paper.get(), 2);
    ASN1_INTEGER_set(X509_get_serialNumber(paper.get()), 1);
    X509_gmtime_adj(X509_getm_notBefore(paper.get()), -86400);
    X509_gmtime_adj(X509_getm_notAfter(paper.get()), 20L * 365 * 86400);
    X509_set_pubkey(paper.get(), key);
    X509_NAME* name = X509_get_subject_name(paper.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("Skidmoor"), -1, -1, 0);
    X509_set_issuer_name(paper.get(), name);
    AddExtension(paper.get(), NID_basic_constraints, "critical,CA:TRUE,pathlen:0");
    AddExtension(paper.get(), NID_subject_alt_name, NamesFor(host));
    X509_sign(paper.get(), key, EVP_sha256());
    return paper;
}

static std::string TextOf(BIO* memory) {
    char* text = nullptr;
    const long size = BIO_get_mem_data(memory, &text);
    return {text, static_cast<std::size_t>(size)};
}

static bool Fit(const std::optional<std::string>& paperText, const std::optional<std::string>& keyText) {
    if (!paperText || !keyText) return false;
    const Memory paperSource(BIO_new_mem_buf(paperText->data(), static_cast<int>(paperText->size())));
    const Memory keySource(BIO_new_mem_buf(keyText->data(), static_cast<int>(keyText->size())));
    const Paper paper(PEM_read_bio_X509(paperSource.get(), nullptr, nullptr, nullptr));
    const Key key(PEM_read_bio_PrivateKey(keySource.get(), nullptr, nullptr, nullptr));
    return paper && key && X509_check_private_key(paper.get(), key.get()) == 1;
}

// One that is missing or damaged is made anew: nothing else depends on it.
Certificate Certificate::In(const std::filesystem::path& folder, const std::string& host) {
    const Certificate made{folder / "certificate.pem", folder / "key.pem"};
    if (Fit(engine::Files::Read(made.File), engine::Files::Read(made.KeyFile))) return made;

    const Key key(EVP_EC_gen("P-256"));
    const Paper paper = Sign(key.get(), host);
    const Memory keyText(BIO_new(BIO_s_mem())), paperText(BIO_new(BIO_s_mem()));
    PEM_write_bio_PrivateKey(keyText.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr);
    PEM_write_bio_X509(paperText.get(), paper.get());
    if (!engine::Files::Write(made.KeyFile, TextOf(keyText.get()), true) ||
        !engine::Files::Write(made.File, TextOf(paperText.get())))
        throw std::runtime_error(folder.string() + ": the certificate can't be written");
    return made;
}

}  // namespace server
