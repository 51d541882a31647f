/*
 * Checks that validation lists the properties whose values break a predicate, which a class
 * supplies in a method named after the property.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/NSObject+QWValidation.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "platform/Foundation/Text/NSPredicate.h"

namespace {

class Newsletter : public NSObject {
  OBJECT(Newsletter, NSObject)
  PROPERTY(String, title, setTitle)
  PROPERTY(String, email, setEmail)
  void emailExtendedAttributes(QWPropertyExtendedAttributes& a) {
    a.setValidationPredicate(NSPredicate::predicateWithFormat("SELF MATCHES %@", ".+@.+"));
  }
  // Registered by this name so that validation can look it up from the property name email.
  OPERATION("emailExtendedAttributes:", emailExtendedAttributes)
};
IMPLEMENT(Newsletter)

TEST(Validation, ReportsThePropertiesThatFail) {
  auto letter = make<Newsletter>();
  letter->setEmail("eva");
  auto results = validate(letter);
  EXPECT_FALSE(results->isValid());
  ASSERT_EQ(results->invalidProperties()->count(), 1u);
  // This property object is a new one, so the match relies on equality.
  EXPECT_TRUE(results->invalidProperties()->containsObject(make<QWProperty>(letter, "email")));
  // A property without a predicate and an unknown name both pass.
  EXPECT_TRUE(validatePropertiesNamed(letter, arrayOf("title", "nothing"))->isValid());
  letter->setEmail("eva@example.org");
  EXPECT_TRUE(validate(letter)->isValid());
}

}  // namespace
