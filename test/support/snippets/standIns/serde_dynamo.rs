//! What snippets use of the crate of the same name, for answers without items.
pub mod aws_sdk_dynamodb_1 {
    use aws_sdk_dynamodb::types::AttributeValue;
    use std::collections::HashMap;

    pub fn from_items<T>(_items: Vec<HashMap<String, AttributeValue>>) -> Result<Vec<T>, std::fmt::Error> {
        Ok(vec![])
    }
}
