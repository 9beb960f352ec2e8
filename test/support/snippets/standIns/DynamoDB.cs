// What snippets use of the AWS SDK for .NET. A request really goes out; the items of its answer come back.
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Net;
using System.Text;
using System.Threading.Tasks;
using Amazon.DynamoDBv2.Model;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Amazon
{
    public class RegionEndpoint
    {
        public string Name;
        /// <summary>
        /// Takes any name without a lookup, as the name is just copied into the request's
        /// credential scope.
        /// </summary>
        public static RegionEndpoint GetBySystemName(string name) => new RegionEndpoint { Name = name };
    }
}

namespace Amazon.DynamoDBv2
{
    public class AmazonDynamoDBConfig
    {
        public string ServiceURL { get; set; }
        public string AuthenticationRegion { get; set; }
        public RegionEndpoint RegionEndpoint { get; set; }
    }

    public class AmazonDynamoDBException : Exception
    {
        public string ErrorCode { get; set; }
    }

    public class AmazonDynamoDBClient
    {
        /// <summary>
        /// Read anew by each request in Send, for both the region and the address.
        /// </summary>
        readonly AmazonDynamoDBConfig config;

        public AmazonDynamoDBClient(AmazonDynamoDBConfig config) { this.config = config; }

        public Task<QueryResponse> QueryAsync(QueryRequest request) => Send<QueryResponse>("Query", request);
        public Task<ScanResponse> ScanAsync(ScanRequest request) => Send<ScanResponse>("Scan", request);

        /// <summary>
        /// Posts the request as JSON and reads the answer into T. The operation travels in a
        /// header, not in the address, which is why one method serves both Query and Scan.
        /// </summary>
        async Task<T> Send<T>(string operation, object request)
        {
            // Unset properties must not go out: with this, an AttributeValue with N = "5" becomes
            // {"N":"5"} instead of carrying a null for every other type.
            var settings = new JsonSerializerSettings { NullValueHandling = NullValueHandling.Ignore };
            settings.Converters.Add(new Bytes());
            using (var connection = new WebClient())
            {
                // AuthenticationRegion wins. RegionEndpoint is read when that is null, so a config
                // needs at least one of the two.
                var region = config.AuthenticationRegion ?? config.RegionEndpoint.Name;
                connection.Headers["X-Amz-Target"] = "DynamoDB_20120810." + operation;
                // Names key, date, region and service in the form of a credential scope, but
                // carries no signature, so it suits a server that does not check one.
                connection.Headers["Authorization"] = "Credential=test/1/" + region + "/dynamodb/";
                // A snippet that sets no ServiceURL goes to the address the runner puts into the
                // environment.
                var url = config.ServiceURL ?? Environment.GetEnvironmentVariable("AWS_ENDPOINT_URL");
                var body = Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(request, settings));
                // WebClient sends this as a POST and throws a WebException on an error status, so
                // just successful answers are deserialized.
                var answer = await connection.UploadDataTaskAsync(url, body);
                return JsonConvert.DeserializeObject<T>(Encoding.UTF8.GetString(answer), settings);
            }
        }
    }

    /// <summary>
    /// DynamoDB's JSON carries binary values as Base64 text, so streams are converted in both
    /// directions: the bytes 0 and 255 are written as "AP8=". The converter is chosen by type and
    /// thus also serves the elements of BS.
    /// </summary>
    class Bytes : JsonConverter
    {
        public override bool CanConvert(Type type) => type == typeof(MemoryStream);
        public override void WriteJson(JsonWriter writer, object value, JsonSerializer serializer) =>
            writer.WriteValue(Convert.ToBase64String(((MemoryStream)value).ToArray()));
        public override object ReadJson(JsonReader reader, Type type, object value, JsonSerializer serializer) =>
            new MemoryStream(Convert.FromBase64String((string)reader.Value));
    }
}

namespace Amazon.DynamoDBv2.Model
{
    /// <summary>
    /// The property names are the type tags of DynamoDB's JSON and are serialized as they stand, so
    /// renaming one changes the protocol. BOOL and NULL are nullable because a plain bool would go
    /// out as false on values of other types.
    /// </summary>
    public class AttributeValue
    {
        public string S { get; set; }
        public string N { get; set; }
        public MemoryStream B { get; set; }
        public bool? BOOL { get; set; }
        public bool? NULL { get; set; }
        public List<string> SS { get; set; }
        public List<string> NS { get; set; }
        public List<MemoryStream> BS { get; set; }
        public List<AttributeValue> L { get; set; }
        public Dictionary<string, AttributeValue> M { get; set; }
    }

    public class QueryRequest
    {
        public string TableName { get; set; }
        public string IndexName { get; set; }
        public string KeyConditionExpression { get; set; }
        public string FilterExpression { get; set; }
        public Dictionary<string, string> ExpressionAttributeNames { get; set; }
        public Dictionary<string, AttributeValue> ExpressionAttributeValues { get; set; }
        public Dictionary<string, AttributeValue> ExclusiveStartKey { get; set; }
        /// <summary>
        /// Stays out of the request while null, which leaves the order to the service.
        /// </summary>
        public bool? ScanIndexForward { get; set; }
        public int Limit { get; set; }
    }

    /// <summary>
    /// Adds nothing, since the class name is not serialized: a scan leaves KeyConditionExpression
    /// null, and it is dropped.
    /// </summary>
    public class ScanRequest : QueryRequest { }

    public class QueryResponse
    {
        public List<Dictionary<string, AttributeValue>> Items { get; set; }
        /// <summary>
        /// Stays null when the answer has no such key, by which a paging loop knows that it has
        /// read the last page.
        /// </summary>
        public Dictionary<string, AttributeValue> LastEvaluatedKey { get; set; }
    }

    public class ScanResponse : QueryResponse { }
}

namespace Amazon.DynamoDBv2.DocumentModel
{
    public class Document
    {
        JToken content;

        /// <summary>
        /// Wraps the item in a map value so that Plain treats the top level like any nested map:
        /// {"id":{"S":"a"},"n":{"N":"5"}} becomes {"id":"a","n":5}.
        /// </summary>
        public static Document FromAttributeMap(Dictionary<string, AttributeValue> item) =>
            new Document { content = Plain(new AttributeValue { M = item }) };

        public string ToJson() => content.ToString();

        /// <summary>
        /// Goes by whichever property is set and calls itself for the members of maps and lists.
        /// </summary>
        static JToken Plain(AttributeValue value)
        {
            if (value.M != null) return new JObject(value.M.Select(member => new JProperty(member.Key, Plain(member.Value))));
            if (value.L != null) return new JArray(value.L.Select(Plain));
            if (value.SS != null) return new JArray(value.SS);
            // Numbers arrive as strings. Parsing makes them JSON numbers, so "2.5" is printed as
            // 2.5 without quotes.
            if (value.NS != null) return new JArray(value.NS.Select(JToken.Parse));
            if (value.B != null) return Convert.ToBase64String(value.B.ToArray());
            if (value.N != null) return JToken.Parse(value.N);
            if (value.BOOL != null) return value.BOOL;
            // A value with NULL set also ends here: its S is null, which gives a JSON null.
            return value.S;
        }
    }
}
