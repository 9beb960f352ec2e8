//! What snippets use of the crate of the same name.
#[derive(Debug, Clone)]
pub struct Value;
