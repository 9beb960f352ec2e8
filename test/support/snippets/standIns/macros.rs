//! Compiled once as "serde" and once as "tokio": what snippets use of them, without their work.
extern crate proc_macro;
use proc_macro::TokenStream;

#[proc_macro_derive(Serialize, attributes(serde))]
pub fn serialize(_item: TokenStream) -> TokenStream {
    TokenStream::new()
}

#[proc_macro_derive(Deserialize, attributes(serde))]
pub fn deserialize(_item: TokenStream) -> TokenStream {
    TokenStream::new()
}

#[proc_macro_attribute]
pub fn main(_arguments: TokenStream, item: TokenStream) -> TokenStream {
    let program = item.to_string().replacen("fn main", "fn run", 1);
    format!("{program} fn main() {{ aws_config::block_on(run()) }}").parse().unwrap()
}
