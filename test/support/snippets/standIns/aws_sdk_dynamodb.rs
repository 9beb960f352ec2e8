//! What snippets use of the crate of the same name. A request really goes out; its answer is always empty.
use std::collections::HashMap;
use std::fmt::Write as _;
use std::io::{Read, Write as _};
use types::AttributeValue;

pub mod config {
    pub use aws_config::Region;
}

pub mod error {
    #[derive(Debug)]
    pub enum SdkError<E> {
        Construction(String),
        Service(E),
    }
    impl<E> SdkError<E> {
        pub fn construction_failure(source: impl Into<Box<dyn std::error::Error + Send + Sync>>) -> Self {
            SdkError::Construction(source.into().to_string())
        }
    }
}

pub mod operation {
    pub mod query {
        #[derive(Debug)]
        pub struct QueryError(pub String);
    }
    pub mod scan {
        #[derive(Debug)]
        pub struct ScanError(pub String);
    }
}

pub mod primitives {
    #[derive(Debug, Clone)]
    pub struct Blob(pub Vec<u8>);
    impl Blob {
        pub fn new(data: impl Into<Vec<u8>>) -> Self {
            Blob(data.into())
        }
    }
}

pub mod types {
    use super::primitives::Blob;
    use std::collections::HashMap;
    #[derive(Debug, Clone)]
    pub enum AttributeValue {
        S(String),
        N(String),
        B(Blob),
        Bool(bool),
        Null(bool),
        Ss(Vec<String>),
        Ns(Vec<String>),
        Bs(Vec<Blob>),
        L(Vec<AttributeValue>),
        M(HashMap<String, AttributeValue>),
    }
}

pub struct Client(aws_config::SdkConfig);

impl Client {
    pub fn new(config: &aws_config::SdkConfig) -> Self {
        Client(config.clone())
    }
    pub fn query(&self) -> Request<operation::query::QueryError> {
        Request::new(&self.0, "Query", operation::query::QueryError)
    }
    pub fn scan(&self) -> Request<operation::scan::ScanError> {
        Request::new(&self.0, "Scan", operation::scan::ScanError)
    }
}

pub struct Output {
    pub items: Option<Vec<HashMap<String, AttributeValue>>>,
}

pub struct Request<E> {
    config: aws_config::SdkConfig,
    operation: &'static str,
    failure: fn(String) -> E,
    members: Vec<String>,
    names: Vec<String>,
    values: Vec<String>,
}

impl<E> Request<E> {
    fn new(config: &aws_config::SdkConfig, operation: &'static str, failure: fn(String) -> E) -> Self {
        Request { config: config.clone(), operation, failure, members: vec![], names: vec![], values: vec![] }
    }
    fn with(mut self, name: &str, text: String) -> Self {
        self.members.push(member(name, &quote(&text)));
        self
    }
    pub fn table_name(self, text: impl Into<String>) -> Self {
        self.with("TableName", text.into())
    }
    pub fn index_name(self, text: impl Into<String>) -> Self {
        self.with("IndexName", text.into())
    }
    pub fn key_condition_expression(self, text: impl Into<String>) -> Self {
        self.with("KeyConditionExpression", text.into())
    }
    pub fn filter_expression(self, text: impl Into<String>) -> Self {
        self.with("FilterExpression", text.into())
    }
    pub fn expression_attribute_names(mut self, key: impl Into<String>, name: impl Into<String>) -> Self {
        self.names.push(member(&key.into(), &quote(&name.into())));
        self
    }
    pub fn expression_attribute_values(mut self, key: impl Into<String>, value: AttributeValue) -> Self {
        self.values.push(member(&key.into(), &json(&value)));
        self
    }
    pub fn scan_index_forward(mut self, is_forward: bool) -> Self {
        self.members.push(member("ScanIndexForward", &is_forward.to_string()));
        self
    }
    pub fn limit(mut self, limit: i32) -> Self {
        self.members.push(member("Limit", &limit.to_string()));
        self
    }
    pub async fn send(mut self) -> Result<Output, error::SdkError<E>> {
        for (name, members) in [("ExpressionAttributeNames", &self.names), ("ExpressionAttributeValues", &self.values)] {
            if !members.is_empty() {
                self.members.push(member(name, &format!("{{{}}}", members.join(","))));
            }
        }
        let body = format!("{{{}}}", self.members.join(","));
        match post(&self.config, self.operation, &body) {
            Ok(()) => Ok(Output { items: None }),
            Err(failure) => Err(error::SdkError::Service((self.failure)(failure.to_string()))),
        }
    }
}

fn post(config: &aws_config::SdkConfig, operation: &str, body: &str) -> std::io::Result<()> {
    let endpoint = config.endpoint.clone().unwrap_or_else(|| std::env::var("AWS_ENDPOINT_URL").unwrap());
    let host = endpoint.trim_start_matches("http://");
    let mut connection = std::net::TcpStream::connect(host)?;
    write!(
        connection,
        "POST / HTTP/1.0\r\nHost: {host}\r\nX-Amz-Target: DynamoDB_20120810.{operation}\r\n\
         Authorization: Credential=test/1/{}/dynamodb/\r\nContent-Length: {}\r\n\r\n{body}",
        config.region,
        body.len()
    )?;
    connection.read_to_string(&mut String::new())?;
    Ok(())
}

fn json(value: &AttributeValue) -> String {
    let (kind, content) = match value {
        AttributeValue::S(text) => ("S", quote(text)),
        AttributeValue::N(text) => ("N", quote(text)),
        AttributeValue::B(blob) => ("B", quote(&base64(&blob.0))),
        AttributeValue::Bool(is_true) => ("BOOL", is_true.to_string()),
        AttributeValue::Null(is_null) => ("NULL", is_null.to_string()),
        AttributeValue::Ss(texts) => ("SS", list(texts, |text| quote(text))),
        AttributeValue::Ns(texts) => ("NS", list(texts, |text| quote(text))),
        AttributeValue::Bs(blobs) => ("BS", list(blobs, |blob| quote(&base64(&blob.0)))),
        AttributeValue::L(values) => ("L", list(values, json)),
        AttributeValue::M(map) => {
            let members: Vec<_> = map.iter().map(|(name, value)| member(name, &json(value))).collect();
            ("M", format!("{{{}}}", members.join(",")))
        }
    };
    format!("{{{}}}", member(kind, &content))
}

fn list<T>(members: &[T], write: impl Fn(&T) -> String) -> String {
    format!("[{}]", members.iter().map(write).collect::<Vec<_>>().join(","))
}

fn member(name: &str, written: &str) -> String {
    format!("{}:{written}", quote(name))
}

fn quote(text: &str) -> String {
    let mut quoted = String::from("\"");
    for unit in text.encode_utf16() {
        write!(quoted, "\\u{unit:04x}").unwrap();
    }
    quoted + "\""
}

fn base64(data: &[u8]) -> String {
    const DIGITS: &[u8] = b"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    let digit = |part: &[u8], position: usize| {
        let bits = part.iter().chain([0, 0].iter()).take(3).fold(0, |sum, byte| sum << 8 | *byte as usize);
        if position > part.len() { '=' } else { DIGITS[bits >> (18 - 6 * position) & 63] as char }
    };
    data.chunks(3).flat_map(|part| (0..4).map(move |position| digit(part, position))).collect()
}
