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

// The server makes two certificates for its key. Clients are given the first one, `ForClients`, and trust it. The
// second one, `File`, is what the server shows them when they connect. It lists the names under which the server is
// reached, and names the first one as its issuer. When the server gets another name, only the second one is made anew,
// so that clients go on trusting the server.
namespace server {

template <auto Free>
struct FreeWith {
    void operator()(auto* made) const { Free(made); }
};
using Key = std::unique_ptr<EVP_PKEY, FreeWith<EVP_PKEY_free>>;
using X509Certificate = std::unique_ptr<X509, FreeWith<X509_free>>;
using Memory = std::unique_ptr<BIO, FreeWith<BIO_free_all>>;

static void AddExtension(X509* certificate, int kind, const std::string& value) {
    X509V3_CTX context;
    X509V3_set_ctx_nodb(&context);
    // The second argument should be the issuer. The certificate itself will do, because its issuer has the same key.
    X509V3_set_ctx(&context, certificate, certificate, nullptr, nullptr, 0);
    X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, &context, kind, value.c_str());
    if (!extension) throw std::runtime_error("a certificate can't be made for " + value);
    X509_add_ext(certificate, extension, -1);
    X509_EXTENSION_free(extension);
}

static bool IsAddress(const std::string& host) {
    unsigned char bytes[16];
    return inet_pton(AF_INET, host.c_str(), bytes) == 1 || inet_pton(AF_INET6, host.c_str(), bytes) == 1;
}

// The list of names for the certificate that the server shows: those of this machine, and `names`.
static std::string ListOfNames(const std::vector<std::string>& names) {
    std::string list = "IP:127.0.0.1,IP:::1,DNS:localhost";
    for (const std::string& name : names) list += (IsAddress(name) ? ",IP:" : ",DNS:") + name;
    return list;
}

static void SetCommonName(X509_NAME* name, const char* text) {
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>(text), -1, -1, 0);
}

// Makes a certificate for `key`, and signs it with that key. `issuer` is the certificate that clients trust. When
// `issuer` is null, the new certificate is its own issuer. `extension` is the kind of a further entry, and `value` what
// the entry says.
static X509Certificate Sign(EVP_PKEY* key, const std::string& subject, X509* issuer, int extension,
                            const std::string& value) {
    X509Certificate certificate(X509_new());
    X509_set_version(certificate.get(), 2);  // stands for version 3
    ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), issuer ? 2 : 1);
    // Valid at all times: this machine's clock may be years off today and right tomorrow.
    ASN1_TIME_set_string_X509(X509_getm_notBefore(certificate.get()), "19700101000000Z");
    ASN1_TIME_set_string_X509(X509_getm_notAfter(certificate.get()), "99991231235959Z");
    X509_set_pubkey(certificate.get(), key);
    SetCommonName(X509_get_subject_name(certificate.get()), subject.c_str());
    X509_set_issuer_name(certificate.get(), X509_get_subject_name(issuer ? issuer : certificate.get()));
    AddExtension(certificate.get(), extension, value);
    // These hold a fingerprint of the certificate's key, and one of its issuer's key. By them a client sees which
    // certificates belong together.
    AddExtension(certificate.get(), NID_subject_key_identifier, "hash");
    AddExtension(certificate.get(), NID_authority_key_identifier, "keyid:always");
    X509_sign(certificate.get(), key, EVP_sha256());
    return certificate;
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

// Returns the certificate in a file, or null when the file is damaged. Damage behind the certificate counts, too: no
// client could use such a file.
static X509Certificate ReadCertificate(const std::filesystem::path& file) {
    const std::string text = engine::Files::Read(file).value_or("");
    const Memory source = Open(text);
    const auto readNext = [&] { return X509Certificate(PEM_read_bio_X509(source.get(), nullptr, nullptr, nullptr)); };
    X509Certificate first = readNext();
    // Reads on until an error comes. If it says that no further certificate begins, the whole file could be read. Any
    // other error means damage.
    while (readNext()) {
    }
    const bool isWhole = ERR_GET_REASON(ERR_peek_last_error()) == PEM_R_NO_START_LINE;
    ERR_clear_error();
    return isWhole ? std::move(first) : nullptr;
}

// True when the certificate is there, belongs to `key`, and is valid today.
static bool IsGood(X509* certificate, EVP_PKEY* key) {
    return certificate && X509_check_private_key(certificate, key) == 1 &&
           X509_cmp_current_time(X509_get0_notBefore(certificate)) < 0 &&
           X509_cmp_current_time(X509_get0_notAfter(certificate)) > 0;
}

// True when clients accept the certificate on this machine and under each of these names.
static bool HasNames(X509* certificate, const std::vector<std::string>& names) {
    const auto isNamed = [certificate](const std::string& name) {
        return (IsAddress(name) ? X509_check_ip_asc(certificate, name.c_str(), 0)
                                : X509_check_host(certificate, name.data(), name.size(), 0, nullptr)) == 1;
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
    const X509Certificate certificate = ReadCertificate(file);
    unsigned char name[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    if (!certificate || X509_pubkey_digest(certificate.get(), EVP_sha256(), name, &length) != 1) return "";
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
    const auto save = [&](const std::filesystem::path& file, const X509Certificate& certificate) {
        written = written && Save(file, AllRead, [&](BIO* to) { PEM_write_bio_X509(to, certificate.get()); });
    };
    X509Certificate trusted = ReadCertificate(made.ForClients);
    if (!IsGood(trusted.get(), key.get())) {
        // The certificate's name holds a fingerprint of the key, so that no two servers have certificates of the same
        // name. If they had, a game that trusts this server and meets another one would report a broken signature
        // instead of an unknown certificate.
        trusted = Sign(key.get(), "Skidmoor " + SubjectFor(key.get()).substr(0, 16), nullptr, NID_basic_constraints,
                       "critical,CA:TRUE,pathlen:0");
        save(made.ForClients, trusted);
    }
    const X509Certificate served = ReadCertificate(made.File);
    if (!IsGood(served.get(), key.get()) || !HasNames(served.get(), names) ||
        X509_check_issued(trusted.get(), served.get()) != X509_V_OK)
        save(made.File, Sign(key.get(), "Skidmoor server", trusted.get(), NID_subject_alt_name, ListOfNames(names)));
    if (!written) throw std::runtime_error(folder.string() + ": the certificate can't be written");
    return made;
}

}  // namespace server
