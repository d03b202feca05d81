/*
 * Checks that login calls with no plug-in to answer them throw NotImplemented, and that a bound
 * plug-in's answers are passed on.
 */
#include <gtest/gtest.h>

#include "spare/services/NuvoLogin.h"

namespace vexa {
namespace {

TEST(NuvoLogin, ALoginPlugInThatIsntThereSaysSo) {
    EXPECT_THROW(NuvoLogin::Instance().LoginToFacebook(), NotImplemented);
    EXPECT_THROW(NuvoLogin::Instance().IsGameCenterConnected(), NotImplemented);
    EXPECT_THROW(NuvoLoginiOS().OnLoginSuccess("ann", /*code=*/0), NotImplemented);
    // Static, because NuvoLogin still points to it after the test.
    static struct Phone : NuvoInterface, NuvoInterfaceAndroid {
        bool IsFacebookConnected() override { return true; }
        bool IsGoogleConnected() override { return true; }
    } phone;
    NuvoLogin::Instance().Bind(phone);
    EXPECT_TRUE(NuvoLogin::Instance().IsFacebookConnected());
    EXPECT_TRUE(NuvoLogin::Instance().IsGoogleConnected());
    // Still throws after the binding, because the phone above only answers for Facebook and
    // Google.
    EXPECT_THROW(NuvoLogin::Instance().IsGameCenterConnected(), NotImplemented);
}

}  // namespace
}  // namespace vexa
