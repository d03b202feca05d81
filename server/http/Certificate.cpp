#include "server/http/Certificate.h"

#include <arpa/inet.h>
#include <openssl/bio.h>
#include <openssl/ec.h>
#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <algorithm>
#include <memory>
#include <stdexcept>

#include "engine/base/Files.h"
#include "engine/base/LastingFile.h"
#include "engine/base/text/Codec.h"

namespace server {

template <auto Free>
struct Freed {
    void operator()(auto* made) const { Free(made); }
};
using Key = std::unique_ptr<EVP_PKEY, Freed<EVP_PKEY_free>>;
using Paper = std::unique_ptr<X509, Freed<X509_free>>;  // a certificate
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

static bool IsAddress(const std::string& host) {
    unsigned char bytes[16];
    return inet_pton(AF_INET, host.c_str(), bytes) == 1 || inet_pton(AF_INET6, host.c_str(), bytes) == 1;
}

static std::string Listed(const std::vector<std::string>& names) {
    std::string list = "IP:127.0.0.1,IP:::1,DNS:localhost";
    for (const std::string& name : names) list += (IsAddress(name) ? ",IP:" : ",DNS:") + name;
    return list;
}

static void NameIt(X509_NAME* name, const char* text) {
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>(text), -1, -1, 0);
}

// A certificate for `key`, with an extension. The `issuer` is the certificate that clients know, and has the same key;
// it is null for that certificate itself.
static Paper Sign(EVP_PKEY* key, const std::string& subject, X509* issuer, int extension, const std::string& value) {
    Paper paper(X509_new());
    X509_set_version(paper.get(), 2);  // stands for version 3
    ASN1_INTEGER_set(X509_get_serialNumber(paper.get()), issuer ? 2 : 1);
    // Valid at all times: this machine's clock may be years off today and right tomorrow.
    ASN1_TIME_set_string_X509(X509_getm_notBefore(paper.get()), "19700101000000Z");
    ASN1_TIME_set_string_X509(X509_getm_notAfter(paper.get()), "99991231235959Z");
    X509_set_pubkey(paper.get(), key);
    NameIt(X509_get_subject_name(paper.get()), subject.c_str());
    X509_set_issuer_name(paper.get(), X509_get_subject_name(issuer ? issuer : paper.get()));
    AddExtension(paper.get(), extension, value);
    // Fingerprints of its own key and of the issuer's: by them a client sees which certificates belong together.
    AddExtension(paper.get(), NID_subject_key_identifier, "hash");
    AddExtension(paper.get(), NID_authority_key_identifier, "keyid:always");
    X509_sign(paper.get(), key, EVP_sha256());
    return paper;
}

template <class Write>
static bool Save(const std::filesystem::path& file, bool onlyOwnerReads, Write write) {
    const Memory memory(BIO_new(BIO_s_mem()));
    write(memory.get());
    char* text = nullptr;
    const long size = BIO_get_mem_data(memory.get(), &text);
    return engine::LastingFile::Write(file, {text, static_cast<std::size_t>(size)}, onlyOwnerReads);
}

static Memory Open(const std::string& text) {
    return Memory(BIO_new_mem_buf(text.data(), static_cast<int>(text.size())));
}

// The first certificate of a file. Null when any part is damaged: nobody could use that file.
static Paper ReadPaper(const std::filesystem::path& file) {
    const std::string text = engine::Files::Read(file).value_or("");
    const Memory source = Open(text);
    const auto next = [&] { return Paper(PEM_read_bio_X509(source.get(), nullptr, nullptr, nullptr)); };
    Paper first = next();
    while (next()) {
    }
    // Behind the last certificate, reading finds no further beginning. Any other fault means damage.
    const bool isWhole = ERR_GET_REASON(ERR_peek_last_error()) == PEM_R_NO_START_LINE;
    ERR_clear_error();
    return isWhole ? std::move(first) : nullptr;
}

static bool IsGood(X509* paper, EVP_PKEY* key) {
    return paper && X509_check_private_key(paper, key) == 1 && X509_cmp_current_time(X509_get0_notBefore(paper)) < 0 &&
           X509_cmp_current_time(X509_get0_notAfter(paper)) > 0;
}

// True when clients accept the certificate on this machine and under each of these names.
static bool HasNames(X509* paper, const std::vector<std::string>& names) {
    const auto isNamed = [paper](const std::string& name) {
        return (IsAddress(name) ? X509_check_ip_asc(paper, name.c_str(), 0)
                                : X509_check_host(paper, name.data(), name.size(), 0, nullptr)) == 1;
    };
    return isNamed("localhost") && std::ranges::all_of(names, isNamed);
}

// A text that differs for each key.
static std::string SubjectFor(EVP_PKEY* key) {
    unsigned char* bytes = nullptr;
    const int length = i2d_PUBKEY(key, &bytes);
    const std::string subject = engine::HexText(
        engine::Sha256({reinterpret_cast<const char*>(bytes), static_cast<std::size_t>(std::max(length, 0))}));
    OPENSSL_free(bytes);
    return subject;
}

std::string Certificate::NameOfKey(const std::filesystem::path& file) {
    const Paper paper = ReadPaper(file);
    unsigned char name[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    if (!paper || X509_pubkey_digest(paper.get(), EVP_sha256(), name, &length) != 1) return "";
    return engine::HexText({reinterpret_cast<const char*>(name), length});
}

// Makes anew what is missing, damaged or out of date. The key stays while it can be read, so that clients go on
// trusting this server.
Certificate Certificate::In(const std::filesystem::path& folder, const std::vector<std::string>& names) {
    const Certificate made{
        .File = folder / "served.pem", .KeyFile = folder / "key.pem", .ForClients = folder / "certificate.pem"};
    const std::string keyText = engine::Files::Read(made.KeyFile).value_or("");
    Key key(PEM_read_bio_PrivateKey(Open(keyText).get(), nullptr, nullptr, nullptr));
    constexpr bool OnlyOwnerReads = true, AllRead = false;
    bool written = true;
    if (!key) {
        key.reset(EVP_EC_gen("P-256"));
        written = Save(made.KeyFile, OnlyOwnerReads, [&](BIO* to) {
            PEM_write_bio_PrivateKey(to, key.get(), nullptr, nullptr, 0, nullptr, nullptr);
        });
    }
    const auto save = [&](const std::filesystem::path& file, const Paper& paper) {
        written = written && Save(file, AllRead, [&](BIO* to) { PEM_write_bio_X509(to, paper.get()); });
    };
    Paper known = ReadPaper(made.ForClients);
    if (!IsGood(known.get(), key.get())) {
        // The name holds a fingerprint of the key, so that each server's certificate has another name. If all had the
        // same name, a game that trusts this certificate and meets another server would report a broken signature
        // there, and not an unknown certificate.
        known = Sign(key.get(), "Skidmoor " + SubjectFor(key.get()).substr(0, 16), nullptr, NID_basic_constraints,
                     "critical,CA:TRUE,pathlen:0");
        save(made.ForClients, known);
    }
    const Paper served = ReadPaper(made.File);
    if (!IsGood(served.get(), key.get()) || !HasNames(served.get(), names) ||
        X509_check_issued(known.get(), served.get()) != X509_V_OK)
        save(made.File, Sign(key.get(), "Skidmoor server", known.get(), NID_subject_alt_name, Listed(names)));
    if (!written) throw std::runtime_error(folder.string() + ": the certificate can't be written");
    return made;
}

}  // namespace server
